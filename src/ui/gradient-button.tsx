import type { CSSProperties, ReactNode } from 'react';
import styles from './gradient-button.module.css';

interface GradientButtonProps {
  children: ReactNode;
  /** Without it the button is drawn the same but answers no tap. */
  onClick?: () => void;
  /** False: plain, for choices that are not the current one. */
  isSelected?: boolean;
  unselectedColor?: string;
  borderRadius?: CSSProperties['borderRadius'];
  padding?: CSSProperties['padding'];
  height?: CSSProperties['height'];
  width?: CSSProperties['width'];
}

/** The app's orange main button; also a choice among several. */
export function GradientButton({
  children,
  onClick,
  isSelected = true,
  unselectedColor = '#bdbdbd',
  ...box
}: GradientButtonProps) {
  return (
    <button
      type="button"
      className={styles.button}
      style={{ background: isSelected ? undefined : unselectedColor, ...box }}
      onClick={onClick}
      disabled={!onClick}
    >
      {children}
    </button>
  );
}
