import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { dialogHost } from './dialog-host';
import { floatingBar } from './floating-bar';
import styles from './show-menu.module.css';

const GAP = 4;

type Side = 'above' | 'below';

/**
 * Opens a small box at a button, above or below it: on the other side where there is more room, and
 * scrolled where there is too little. Answers with what it is closed with; a tap outside and the back
 * key close it with nothing.
 */
export function showMenu<Result>(
  anchor: HTMLElement,
  side: Side,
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
        <Menu anchor={anchor} side={side}>
          {render(pick)}
        </Menu>
      ),
      isMaskClear: true,
      onClosed: () => resolve(chosen),
    });
  });
}

interface MenuProps {
  anchor: HTMLElement;
  side: Side;
  children: ReactNode;
}

function Menu({ anchor, side, children }: MenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => placeAt(menu.current!, anchor, side), [anchor, side]);
  return (
    <div className={styles.room}>
      <div ref={menu} className={styles.menu}>
        {children}
      </div>
    </div>
  );
}

function placeAt(menu: HTMLElement, anchor: HTMLElement, wanted: Side): void {
  const room = roomOf(menu, anchor);
  const button = anchor.getBoundingClientRect();
  const { above, below } = roomAround(button, room);
  const fits = menu.offsetHeight <= (wanted === 'above' ? above : below);
  const side = fits ? wanted : above > below ? 'above' : 'below';
  const { style } = menu;
  if (side === 'above') style.bottom = `${room.bottom - button.top + GAP}px`;
  else style.top = `${button.bottom - room.top + GAP}px`;
  style.maxHeight = `${side === 'above' ? above : below}px`;
  // Flush with the button on the side of the screen where the button is.
  const left = Math.max(button.left - room.left, 0);
  const right = Math.max(room.right - button.right, 0);
  if (left > right) style.right = `${right}px`;
  else style.left = `${left}px`;
  // A long text is cut; the box stays on the page.
  style.maxWidth = `${room.width - Math.min(left, right)}px`;
}

/** The page without its edges. The box itself is still growing, and would tell a smaller size. */
function roomOf(menu: HTMLElement, anchor: HTMLElement): DOMRect {
  const page = (anchor.closest('[data-route]') ?? document.body).getBoundingClientRect();
  const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = menu.parentElement!;
  return new DOMRect(page.left + offsetLeft, page.top + offsetTop, offsetWidth, offsetHeight);
}

/** The heights that are free above and below a button. */
function roomAround(button: DOMRect, room: DOMRect): { above: number; below: number } {
  const bar = floatingBar.element?.getBoundingClientRect();
  const isBarBelow = bar !== undefined && bar.bottom > button.bottom;
  const top = bar && !isBarBelow ? bar.bottom : room.top;
  const bottom = isBarBelow ? bar.top : room.bottom;
  return { above: button.top - GAP - top, below: bottom - button.bottom - GAP };
}
