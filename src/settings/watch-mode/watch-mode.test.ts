import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { WatchModeState } from './watch-mode-state';
import { limitText, readSettings, windowText, writeSettings } from './watch-times';
import { averageHours, chartScale, watchedDays } from './watched-days';
import { LimitChoice, WindowChoice } from './wheel-choices';

const stored = {
  onOff: 1,
  dayLimitTime: 45,
  dayLimit1Begin: 1080,
  dayLimit1End: 1380,
  dayLimit2Begin: 0,
  dayLimit2End: 0,
};
const ok = { code: 200, msg: null, success: true };

const getUserSettingConfig = vi.fn();
const addOrUpdateUserSettingConfig = vi.fn();
const getSevenDayRecords = vi.fn();
const api = { getUserSettingConfig, addOrUpdateUserSettingConfig, getSevenDayRecords } as never;
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  getUserSettingConfig.mockReset().mockResolvedValue({ data: { ...ok, data: stored } });
  addOrUpdateUserSettingConfig.mockReset().mockResolvedValue({ data: ok });
  getSevenDayRecords.mockReset().mockResolvedValue({ data: { ...ok, data: [] } });
  dialogHost.toasts = [];
});

test('what is stored is shown, and goes back as it came', () => {
  const shown = (config: Partial<typeof stored>) => {
    const settings = readSettings({ ...stored, ...config });
    return [limitText(settings.limit), ...settings.windows.map(windowText), settings];
  };
  const last = <T>(list: T[]) => list.at(-1);
  expect(shown({}).slice(0, 3)).toEqual(['45分钟', '18:00-23:00', '未设置-未设置']);
  expect(shown({ dayLimitTime: 0 })[0]).toBe('无限制');
  expect(shown({ dayLimit2End: 120 })[2]).toBe('00:00-02:00');
  expect(shown({ dayLimit1Begin: 1095, dayLimit1End: 1440 })[1]).toBe('18:15-24:00');
  for (const config of [stored, { ...stored, dayLimitTime: 9999, dayLimit1End: 1440 }]) {
    expect(writeSettings(last(shown(config)) as never)).toEqual(config);
  }
});

test('wheels push each other, and leave alone what was not turned', () => {
  const evening = new WindowChoice({ begin: 1095, end: 1380 });
  expect(evening.window).toEqual({ begin: 1095, end: 1380 });
  const at = (minutes: number) => evening.options.indexOf(minutes);
  evening.turnStart(at(1380));
  evening.settle();
  expect(evening.window).toEqual({ begin: 1380, end: 1410 });
  evening.turnEnd(at(600));
  expect(evening.window).toEqual({ begin: 1380, end: 1410 });
  evening.turnStart(at(1440));
  expect(evening.window).toEqual({ begin: 1440, end: 1440 });

  const unset = new WindowChoice({ begin: 0, end: 0 });
  expect([unset.start, unset.options[unset.end]]).toEqual([0, 1440]);
  expect(unset.window).toEqual({ begin: 0, end: 0 });
  expect(new LimitChoice(120).limit).toBe(120);
});

test('the last seven days end today, and the later record of a day counts', () => {
  const record = (date: string | null, time: number | null) => ({ date, time }) as never;
  const days = watchedDays(
    [
      record('2026-03-01', 60),
      record('2026-03-01', 5430),
      record('2026-02-20', 9000),
      record(null, 1),
    ],
    new Date(2026, 2, 3, 23, 59),
  );
  expect(days.map(({ dateLabel }) => dateLabel).join(' ')).toBe('2.25 2.26 2.27 2.28 3.1 3.2 3.3');
  expect(days[4]!.hours).toBe(1.5);
  expect(averageHours(days)).toBeCloseTo(1.5 / 7);
});

test.each([
  [0, 35, 10],
  [2.5, 10, 2],
  [9, 20, 4],
])('for %s hours the chart reaches to %s in steps of %s', (hours, maximum, interval) => {
  expect(chartScale([{ dateLabel: '1.1', hours }])).toEqual({ maximum, interval });
});

test('settings that could not be read are never written', async () => {
  getUserSettingConfig.mockRejectedValueOnce(new Error('cut'));
  const state = new WatchModeState(api, new Scope());
  await vi.waitFor(() => expect(state.hasFailed).toBe(true));
  await state.change({ isOn: true });
  expect(addOrUpdateUserSettingConfig).not.toHaveBeenCalled();

  await state.load();
  await state.change({ isOn: false });
  const [{ configValue }] = addOrUpdateUserSettingConfig.mock.calls[0]!;
  expect(JSON.parse(configValue)).toEqual({ ...stored, onOff: 0 });
});

test('a change that is refused goes back; who never set anything begins with the usual', async () => {
  getUserSettingConfig.mockResolvedValue({ data: { ...ok, data: null } });
  addOrUpdateUserSettingConfig.mockResolvedValue({ data: { code: 500, msg: '维护中' } });
  const state = new WatchModeState(api, new Scope());
  await vi.waitFor(() => expect(state.settings).toMatchObject({ isOn: false, limit: 30 }));
  await state.change({ isOn: true });
  expect(state.settings?.isOn).toBe(false);
  expect(dialogHost.toast?.text).toBe('维护中');
});
