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
      onChange={({ target, nativeEvent }) => {
        // "change" comes last, when the finger has left and the knob is back where it was.
        if (nativeEvent.type !== 'input') return;
        setHeld(Number(target.value));
        onChange(Number(target.value));
      }}
      onPointerUp={() => setHeld(null)}
      onPointerCancel={() => setHeld(null)}
      onKeyUp={() => setHeld(null)}
    />
  );
}
