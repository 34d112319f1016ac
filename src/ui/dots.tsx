import styles from './dots.module.css';

/** Says which of several slides is in sight. */
export function Dots({ count, index }: { count: number; index: number }) {
  return (
    <div className={styles.dots}>
      {Array.from({ length: count }, (_, dot) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
        <i key={dot} />
      ))}
      <b style={{ transform: `translateX(${index}00%)` }} />
    </div>
  );
}
