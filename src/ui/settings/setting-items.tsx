/*
 * Draws the kinds of row a settings page is built from. The value comes down as a prop and a
 * change goes up through a callback, so a row shows something new only after the page has rendered
 * it again. The text row builds on the value row and opens a dialog with its options. The slider
 * is the one with wiring of its own: it reports movement through React and the end of a movement
 * through a native listener.
 */
import { type CSSProperties, useEffect, useRef } from 'react';
import ChevronRight from '~icons/ic/round-chevron-right';
import { dialogHost } from '../dialogs/dialog-host';
import { GradientButton } from '../gradient-button';
import { AssetPicture } from '../pictures/asset-picture';
import styles from './setting-items.module.css';

/**
 * The rows of all settings pages. They keep nothing: the page gives the value and hears of a change.
 */

/** Leads somewhere. */
export const SettingItemWithArrow = ({ title, onTap }: { title: string; onTap: () => void }) => (
  <button type="button" className={styles.item} onClick={onTap}>
    <span className={styles.title}>{title}</span>
    <ChevronRight className={styles.chevron} />
  </button>
);

interface ValueProps {
  title: string;
  value: string;
  onTap: () => void;
}

/** A value that is chosen elsewhere. */
export const SettingItemWithValue = ({ title, value, onTap }: ValueProps) => (
  <button type="button" className={styles.item} onClick={onTap}>
    <span className={styles.title}>{title}</span>
    <span className={styles.value}>{value}</span>
    <ChevronRight className={styles.chevron} />
  </button>
);

interface SwitchProps {
  title: string;
  /** Explains the setting, below its name. */
  subtitle?: string;
  value: boolean;
  /**
   * Gets the new value, the opposite of the one shown.
   */
  onChanged: (value: boolean) => void;
}

/** On or off. Only the switch itself answers a tap. */
export const SettingItemWithSwitch = ({ title, subtitle, value, onChanged }: SwitchProps) => (
  <div className={styles.item} data-tall={subtitle !== undefined || undefined}>
    <span className={styles.title}>
      {title}
      {subtitle !== undefined && <small>{subtitle}</small>}
    </span>
    <SwitchButton label={title} value={value} onChanged={onChanged} />
  </div>
);

interface SwitchButtonProps {
  label: string;
  value: boolean;
  onChanged: (value: boolean) => void;
}

/**
 * The switch without its row. It holds no state: a tap on a switch that is off reports true, and
 * the picture and aria-checked follow only when the page passes true back.
 */
export const SwitchButton = ({ label, value, onChanged }: SwitchButtonProps) => (
  <button
    type="button"
    role="switch"
    className={styles.switch}
    aria-label={label}
    aria-checked={value}
    onClick={() => onChanged(!value)}
  >
    <AssetPicture
      name={`assets/images/switch_${value ? 'on' : 'off'}.png`}
      style={{ width: 38, height: 24 }}
      cover
    />
  </button>
);

interface SliderProps {
  title: string;
  /** The value as the page wants it shown. */
  valueText: string;
  /**
   * May lie outside min and max; it is then drawn at the nearer end, and the page is not told.
   */
  value: number;
  min: number;
  /**
   * Has to be greater than min, since the share and the step are worked out from the difference.
   */
  max: number;
  /** The number of steps. */
  divisions: number;
  /** While the thumb moves; without it the row is out of use. */
  onChanged?: (value: number) => void;
  onChangeEnd?: (value: number) => void;
}

/**
 * The input is controlled, so the page has to store what onChanged reports; otherwise React puts
 * the thumb back where it was.
 */
export function SettingItemWithSlider(props: SliderProps) {
  const { title, valueText, min, max, divisions, onChanged, onChangeEnd } = props;
  const input = useRef<HTMLInputElement>(null);
  // The listener below is attached once, on mounting. It reads the callback through this ref,
  // which every render refreshes, so it doesn't call one from an earlier render with outdated
  // values.
  const ended = useRef(onChangeEnd);
  ended.current = onChangeEnd;
  useEffect(() => {
    // The browser's own event: the view library calls every movement a change.
    const end = () => ended.current?.(Number(input.current!.value));
    // Kept in a variable because React has already cleared the ref when the cleanup runs after
    // unmounting.
    const slider = input.current!;
    slider.addEventListener('change', end);
    return () => slider.removeEventListener('change', end);
  }, []);
  // With min 0 and max 10, a value of 12 becomes 10. Without this the share below could leave the
  // range from 0 to 1.
  const value = Math.min(Math.max(props.value, min), max);
  // Handed to the stylesheet as --share: 15 between 10 and 30 gives 5 / 20 = 0.25.
  const share = (value - min) / (max - min);
  return (
    <div className={styles.slider} data-disabled={!onChanged || undefined}>
      <div>
        <span className={styles.title}>{title}</span>
        <span className={styles.value}>{valueText}</span>
      </div>
      <input
        ref={input}
        type="range"
        aria-label={title}
        aria-valuetext={valueText}
        {...{ min, max, value }}
        step={(max - min) / divisions}
        disabled={!onChanged}
        style={{ '--share': share } as CSSProperties}
        onChange={({ target }) => onChanged?.(Number(target.value))}
      />
    </div>
  );
}

interface TextProps {
  title: string;
  value: string;
  /**
   * Each text is also the React key of its button, so no two may be equal.
   */
  options: readonly string[];
  onSelected: (option: string) => void;
}

/** One of several texts, chosen in a small box. */
export const SettingItemWithText = ({ title, value, options, onSelected }: TextProps) => (
  <SettingItemWithValue
    title={title}
    value={value}
    onTap={() => showOptions({ value, options, onSelected })}
  />
);

/**
 * Opens the box and returns at once; the choice arrives later through onSelected. A tap on the
 * current option is reported like any other.
 */
function showOptions({ value, options, onSelected }: Omit<TextProps, 'title'>): void {
  const choose = (option: string) => () => {
    onSelected(option);
    close();
  };
  // What show returns closes the box again. The handlers from choose may name it before this line
  // because they run on a tap, when it has long been set.
  const close = dialogHost.show({
    view: (
      <div className={styles.options} role="menu">
        {options.map((option) => (
          <div key={option} className={styles.option} data-current={option === value || undefined}>
            <GradientButton
              isSelected={option === value}
              unselectedColor="#fff"
              width={150}
              height={32}
              padding="0 4px"
              borderRadius={4}
              onClick={choose(option)}
            >
              {option}
            </GradientButton>
          </div>
        ))}
      </div>
    ),
  });
}
