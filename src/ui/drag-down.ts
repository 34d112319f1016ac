/** Dragged down by this part of its height, a sheet closes … */
const FAR = 0.35;
/** … and also when it was faster than that, in pixels a millisecond. */
const FAST = 0.4;
/** A finger that has rested so long before it is lifted does not flick, in milliseconds. */
const REST = 80;

interface Finger {
  startX: number;
  startY: number;
  lastY: number;
  lastTime: number;
  speed: number;
  drags: boolean;
}

/**
 * Lets a finger drag a sheet down. What scrolls in the sheet keeps its touches until it is at its top,
 * and a wheel keeps them always. `box` is what moves with the finger; `close` answers whether the sheet
 * closes.
 */
export function dragDown(box: HTMLElement, close: () => boolean): () => void {
  let finger: Finger | null = null;

  function touch({ touches, target, timeStamp }: TouchEvent): void {
    if (finger?.drags) return; // another finger changes nothing
    finger = null;
    if (touches.length > 1 || isScrolled(target as Element, box)) return;
    const { clientX: startX, clientY: startY } = touches[0]!;
    finger = { startX, startY, lastY: startY, lastTime: timeStamp, speed: 0, drags: false };
  }
  function move(event: TouchEvent): void {
    if (!finger) return;
    const { clientX, clientY } = event.touches[0]!;
    if (!finger.drags) {
      // The first movement tells what the finger wants; any other than down belongs to the browser.
      const way = clientY - finger.startY;
      if (way <= Math.abs(clientX - finger.startX)) {
        finger = null;
        return;
      }
      finger.drags = true;
      finger.startY = clientY; // it begins without a jump
      box.style.transition = 'none';
    }
    // Right after a flick the browser does not ask. There is nothing left to scroll anyway.
    if (event.cancelable) event.preventDefault();
    const elapsed = Math.max(event.timeStamp - finger.lastTime, 1);
    finger.speed = (clientY - finger.lastY) / elapsed;
    finger.lastY = clientY;
    finger.lastTime = event.timeStamp;
    box.style.translate = `0 ${Math.max(clientY - finger.startY, 0)}px`;
  }
  function release(event: TouchEvent): void {
    const held = finger;
    finger = null;
    if (!held?.drags) return;
    const isFast = held.speed > FAST && event.timeStamp - held.lastTime < REST;
    const isFar = held.lastY - held.startY > box.firstElementChild!.clientHeight * FAR;
    if (event.type === 'touchend' && (isFast || isFar) && close()) return;
    box.style.transition = 'translate 200ms ease-out';
    box.style.translate = '';
  }

  const closing = new AbortController();
  const { signal } = closing;
  box.addEventListener('touchstart', touch, { passive: true, signal });
  box.addEventListener('touchmove', move, { passive: false, signal });
  box.addEventListener('touchend', release, { signal });
  box.addEventListener('touchcancel', release, { signal });
  return () => closing.abort();
}

function isScrolled(touched: Element, box: HTMLElement): boolean {
  if (touched.closest('[role=listbox], input, textarea')) return true;
  for (let one: Element | null = touched; one && one !== box; one = one.parentElement) {
    if (one.scrollTop > 0) return true;
  }
  return false;
}
