import type { UserSettingConfig } from '../../backend/child-mode';

/** Times of a day are minutes since midnight; limits are minutes too. */

const NO_LIMIT = 9999;
const MIDNIGHT = 1440;

export const limits = [30, 45, 60, 90, NO_LIMIT] as const;

export function limitText(minutes: number): string {
  return minutes === NO_LIMIT ? '无限制' : `${minutes}分钟`;
}

/** Each half hour, and the end of the day. */
export const times = Array.from({ length: 49 }, (_, index) => index * 30);

export function timeText(minutes: number): string {
  if (minutes >= MIDNIGHT) return '24:00';
  const two = (value: number) => String(value).padStart(2, '0');
  return `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`;
}

export interface TimeWindow {
  readonly begin: number;
  readonly end: number;
}

export const isUnset = ({ begin, end }: TimeWindow) => begin === 0 && end === 0;

export function windowText(window: TimeWindow): string {
  return isUnset(window) ? '未设置-未设置' : `${timeText(window.begin)}-${timeText(window.end)}`;
}

/** When and how long a child may watch. */
export interface WatchSettings {
  readonly isOn: boolean;
  readonly limit: number;
  readonly windows: readonly [TimeWindow, TimeWindow];
}

/** What counts for somebody who has never set anything. */
export const firstSettings: WatchSettings = {
  isOn: false,
  limit: 30,
  windows: [
    { begin: 1080, end: 1380 },
    { begin: 0, end: 0 },
  ],
};

export function readSettings(config: UserSettingConfig): WatchSettings {
  const window = (begin: number | null, end: number | null) => ({
    begin: begin ?? 0,
    end: end ?? 0,
  });
  const limit = config.dayLimitTime ?? firstSettings.limit;
  return {
    isOn: config.onOff === 1,
    limit: limit > 0 && limit < NO_LIMIT ? limit : NO_LIMIT,
    windows: [
      window(config.dayLimit1Begin, config.dayLimit1End),
      window(config.dayLimit2Begin, config.dayLimit2End),
    ],
  };
}

export function writeSettings({ isOn, limit, windows }: WatchSettings): UserSettingConfig {
  const [first, second] = windows;
  return {
    onOff: isOn ? 1 : 0,
    dayLimitTime: limit,
    dayLimit1Begin: first.begin,
    dayLimit1End: first.end,
    dayLimit2Begin: second.begin,
    dayLimit2End: second.end,
  };
}
