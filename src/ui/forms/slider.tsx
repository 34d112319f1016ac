import { type CSSProperties, useState } from 'react';
import styles from './slider.module.css';

interface SliderProps {
  label: string;
  /** From 0 to `max`. */
  value: number;
  max?: number;
  step?: number;
  /** Each movement of the finger. */
  onChange: (value: number) => void;
  isDisabled?: boolean;
}

/** A track with a knob. While a finger holds it, it shows where the finger is. */
export function Slider(props: SliderProps) {
  const { label, value, max = 1, step = max / 1000, onChange, isDisabled } = props;
  const [held, setHeld] = useState<number | null>(null);
  const shown = held ?? value;
  return (
    <input
      type="range"
      className={styles.slider}
      aria-label={label}
      disabled={isDisabled}
      {...{ max, step }}
      value={shown}
      style={{ '--part': max > 0 ? shown / max : 0 } as CSSProperties}
      onInput={({ currentTarget }) => {
        setHeld(Number(currentTarget.value));
        onChange(Number(currentTarget.value));
      }}
      // Comes once more after the finger has gone, with the value that is shown again by then.
      onChange={ignore}
      onPointerUp={() => setHeld(null)}
      onPointerCancel={() => setHeld(null)}
      onKeyUp={() => setHeld(null)}
    />
  );
}

const ignore = () => {};
