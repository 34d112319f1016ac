import styles from './watched-chart.module.css';
import { averageHours, type ChartData, chartScale } from './watched-days';

const WIDTH = 326;
const HEIGHT = 200;
const LEFT = 26;
const TOP = 10;
const BOTTOM = 24;

/** How long was watched on each day, and the average as a dashed line. */
export function WatchedChart({ days }: { days: readonly ChartData[] }) {
  const { maximum, interval } = chartScale(days);
  const column = (WIDTH - LEFT) / days.length;
  const x = (index: number) => LEFT + column * (index + 0.5);
  const y = (hours: number) => TOP + (HEIGHT - TOP - BOTTOM) * (1 - hours / maximum);
  const average = y(averageHours(days));
  const lines = Array.from(
    { length: Math.floor(maximum / interval) + 1 },
    (_, at) => at * interval,
  );
  return (
    <svg
      className={styles.chart}
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      role="img"
      aria-label="每日观看时长"
    >
      {lines.map((hours) => (
        <g key={hours}>
          <path className={styles.grid} d={`M${LEFT} ${y(hours)}H${WIDTH}`} />
          <text x={LEFT - 8} y={y(hours) + 3.5} textAnchor="end">
            {hours}
          </text>
        </g>
      ))}
      {days.map(({ dateLabel }, index) => (
        <text key={dateLabel} x={x(index)} y={HEIGHT - 6} textAnchor="middle">
          {dateLabel}
        </text>
      ))}
      <path className={styles.average} d={`M${x(0)} ${average}H${x(days.length - 1)}`} />
      <polyline
        className={styles.line}
        points={days.map(({ hours }, index) => `${x(index)},${y(hours)}`).join(' ')}
      />
      {days.map(({ dateLabel, hours }, index) => (
        <circle key={dateLabel} className={styles.line} cx={x(index)} cy={y(hours)} r="3.5" />
      ))}
    </svg>
  );
}
