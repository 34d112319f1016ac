/*
 * Turns pointer events on the bar into calls on MiniPlayerState. Each press is undecided at first
 * and becomes either carrying or swiping, then stays so until the next press. The returned
 * function ends all listening.
 */
import type { MiniPlayerState } from './mini-player-state';

const LONG_PRESS = 400;
/** A finger that has moved further does not press any more, in pixels. */
const SLACK = 8;

/** A long press carries the bar up and down; a swipe to the left takes it away. */
export function followFinger(bar: HTMLElement, state: MiniPlayerState): () => void {
  let held: { x: number; y: number; anchor: number } | null = null;
  let mode: 'carrying' | 'swiping' | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let last = { x: 0, time: 0, speed: 0 };

  function press(event: PointerEvent): void {
    const { clientX: x, clientY: y } = event;
    // The anchor keeps the bar from jumping to the finger: pressed at 700 on a bar whose top is
    // 680, it is 20, so a finger at 500 puts the top at 480.
    held = { x, y, anchor: y - bar.getBoundingClientRect().top };
    last = { x, time: event.timeStamp, speed: 0 };
    mode = null;
    timer = setTimeout(() => start('carrying', event.pointerId), LONG_PRESS);
  }
  function start(next: 'carrying' | 'swiping', pointer: number): void {
    clearTimeout(timer);
    mode = next;
    // Buttons below the finger hear no tap any more.
    bar.setPointerCapture(pointer);
  }
  function move(event: PointerEvent): void {
    if (!held) return;
    const across = event.clientX - held.x;
    // At least 1, since two events may bear the same time.
    const time = Math.max(1, event.timeStamp - last.time);
    last = { x: event.clientX, time: event.timeStamp, speed: (event.clientX - last.x) / time };
    if (!mode && Math.abs(across) > SLACK) start('swiping', event.pointerId);
    // Moving up or down too early rules out carrying, but a swipe may still begin.
    if (!mode && Math.abs(event.clientY - held.y) > SLACK) clearTimeout(timer);
    if (mode === 'carrying') state.moveTo(event.clientY - held.anchor);
    if (mode === 'swiping') state.swipeTo(across);
  }
  function release(event: PointerEvent): void {
    clearTimeout(timer);
    // A cancelled pointer counts as standing still, so only the distance can dismiss the bar.
    if (mode === 'swiping') state.letGo(event.type === 'pointerup' ? last.speed : 0);
    held = null;
  }

  const closing = new AbortController();
  const { signal } = closing;
  bar.addEventListener('pointerdown', press, { signal });
  bar.addEventListener('pointermove', move, { signal });
  bar.addEventListener('pointerup', release, { signal });
  bar.addEventListener('pointercancel', release, { signal });
  return () => {
    closing.abort();
    // A press still waiting must not start carrying on a bar that is gone.
    clearTimeout(timer);
  };
}
