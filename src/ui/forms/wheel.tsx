import { useEffect, useRef } from 'react';
import styles from './wheel.module.css';

const ROW = 44;

interface WheelProps {
  label: string;
  options: readonly string[];
  /** The entry in the middle. When it changes from outside, the wheel turns to it. */
  index: number;
  /** Another entry has come to the middle, perhaps only in passing. */
  onTurned: (index: number) => void;
  /** The wheel rests. */
  onSettled?: () => void;
}

/** Entries that a finger turns; one of them always rests in the middle. */
export function Wheel({ label, options, index, onTurned, onSettled }: WheelProps) {
  const list = useRef<HTMLDivElement>(null);
  const isPlaced = useRef(false);

  useEffect(() => {
    const element = list.current!;
    const behavior = isPlaced.current ? 'smooth' : 'instant';
    isPlaced.current = true;
    if (indexAt(element) !== index) element.scrollTo({ top: index * ROW, behavior });
  }, [index]);

  useEffect(() => {
    const element = list.current!;
    const settle = () => onSettled?.();
    element.addEventListener('scrollend', settle);
    return () => element.removeEventListener('scrollend', settle);
  }, [onSettled]);

  return (
    <div className={styles.wheel}>
      <div
        ref={list}
        className={styles.list}
        role="listbox"
        aria-label={label}
        onScroll={({ currentTarget }) => onTurned(indexAt(currentTarget))}
      >
        {options.map((option, place) => (
          <button
            key={option}
            type="button"
            role="option"
            aria-selected={place === index}
            onClick={() => list.current!.scrollTo({ top: place * ROW, behavior: 'smooth' })}
          >
            {option}
          </button>
        ))}
      </div>
    </div>
  );
}

const indexAt = ({ scrollTop }: HTMLElement) => Math.round(scrollTop / ROW);
