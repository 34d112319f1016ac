import type { CSSProperties, ReactNode } from 'react';
import { dialogHost } from './dialog-host';
import styles from './show-menu.module.css';

const GAP = 4;
const MARGIN = 8;

/**
 * Opens a small box at a button, above or below it. Answers with what it is closed with; a tap
 * outside and the back key close it with nothing.
 */
export function showMenu<Result>(
  anchor: HTMLElement,
  side: 'above' | 'below',
  render: (close: (result?: Result) => void) => ReactNode,
): Promise<Result | undefined> {
  return new Promise((resolve) => {
    let chosen: Result | undefined;
    const pick = (result?: Result) => {
      chosen = result;
      close();
    };
    const close = dialogHost.show({
      view: (
        <div className={styles.menu} data-side={side} style={placeAt(anchor, side)}>
          {render(pick)}
        </div>
      ),
      isMaskClear: true,
      onClosed: () => resolve(chosen),
    });
  });
}

/** Ends flush with the button on the side of the screen where the button is. */
function placeAt(anchor: HTMLElement, side: 'above' | 'below'): CSSProperties {
  const page = (anchor.closest('[data-route]') ?? document.body).getBoundingClientRect();
  const button = anchor.getBoundingClientRect();
  const left = button.left - page.left;
  const right = page.right - button.right;
  const inset = Math.max(Math.min(left, right), MARGIN);
  // A long text is cut; the box stays on the page.
  const maxWidth = page.width - inset - MARGIN;
  const across = left > right ? { right: inset, maxWidth } : { left: inset, maxWidth };
  return side === 'above'
    ? { ...across, bottom: page.bottom - button.top + GAP }
    : { ...across, top: button.bottom - page.top + GAP };
}
