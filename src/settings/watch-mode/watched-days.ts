import type { SevenDayRecord } from '../../backend/child-mode';
import { FileUtils } from '../../base/file-utils';

const DAYS = 7;

/** One point of the chart. */
export interface ChartData {
  /** "3.7" */
  readonly dateLabel: string;
  readonly hours: number;
}

/** The seven days that end today; a day without a record is one without watching. */
export function watchedDays(records: readonly SevenDayRecord[], today: Date): ChartData[] {
  const minutes = new Map<string, number>();
  for (const { date, time } of records) {
    if (date !== null && time !== null) minutes.set(date, Math.floor(time / 60));
  }
  return Array.from({ length: DAYS }, (_, index) => {
    const day = new Date(today);
    day.setDate(today.getDate() - (DAYS - 1 - index));
    return {
      dateLabel: `${day.getMonth() + 1}.${day.getDate()}`,
      hours: (minutes.get(FileUtils.formatDateTimeSimple(day)) ?? 0) / 60,
    };
  });
}

export function averageHours(days: readonly ChartData[]): number {
  return days.reduce((sum, { hours }) => sum + hours, 0) / Math.max(1, days.length);
}

/** How high the chart reaches, in hours, and how far its lines lie apart. */
export function chartScale(days: readonly ChartData[]): { maximum: number; interval: number } {
  const highest = Math.max(...days.map(({ hours }) => hours));
  const maximum = Math.ceil(Math.ceil(highest * 1.2) / 10) * 10;
  return maximum === 0 ? { maximum: 35, interval: 10 } : { maximum, interval: maximum / 5 };
}
