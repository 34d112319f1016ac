import type { PointerEvent } from 'react';

const HOLD = 450;
/** A finger that has moved further scrolls, in pixels. */
const SLACK = 10;

let timer: ReturnType<typeof setTimeout> | undefined;
let start = { x: 0, y: 0 };

/** For an element that is tapped, too: `<button onClick={…} {...onLongPress(…)}>`. */
export function onLongPress(run: () => void) {
  const cancel = () => clearTimeout(timer);
  return {
    onPointerDown({ clientX: x, clientY: y, currentTarget }: PointerEvent<HTMLElement>): void {
      cancel();
      start = { x, y };
      timer = setTimeout(() => {
        swallowClick(currentTarget);
        run();
      }, HOLD);
    },
    onPointerMove({ clientX, clientY }: PointerEvent): void {
      if (Math.hypot(clientX - start.x, clientY - start.y) > SLACK) cancel();
    },
    onPointerUp: cancel,
    onPointerCancel: cancel,
    // Browsers offer a menu of their own for a long press.
    onContextMenu: (event: { preventDefault(): void }) => event.preventDefault(),
  };
}

/** The finger that is lifted now must not count as a tap. */
function swallowClick(element: HTMLElement): void {
  const swallow = (event: Event) => event.stopPropagation();
  const listening = { capture: true, once: true } as const;
  element.ownerDocument.addEventListener('click', swallow, listening);
  element.ownerDocument.addEventListener(
    'pointerup',
    () => setTimeout(() => element.ownerDocument.removeEventListener('click', swallow, listening)),
    { once: true },
  );
}
