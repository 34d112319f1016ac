import { onScrolled } from './on-scrolled';

/** How far the list must be pulled down to be loaded again; it rests there while it loads. */
const TRIGGER = 64;
const FARTHEST = 120;
const SHOW_RESULT = 500;

type Phase = 'idle' | 'pulling' | 'loading' | 'done' | 'failed';

/**
 * Pulls a list down with the finger to load it again. `indicator` lies behind the list's top and
 * shows `data-phase`; `refresh` answers whether it worked.
 */
export function pullToRefresh(
  list: HTMLElement,
  indicator: HTMLElement,
  refresh: () => Promise<boolean>,
): () => void {
  let phase: Phase = 'idle';
  let finger: { id: number; startY: number } | null = null;
  let distance = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function move(to: number, next: Phase): void {
    distance = to;
    phase = next;
    indicator.dataset.phase = next;
    list.dataset.phase = next;
    list.style.translate = to === 0 ? '' : `0 ${to}px`;
    indicator.style.opacity = String(Math.min(to / TRIGGER, 1));
    indicator.style.rotate = next === 'pulling' ? `${to * 3}deg` : '';
  }

  async function load(): Promise<void> {
    move(TRIGGER, 'loading');
    const worked = await refresh().catch(() => false);
    move(TRIGGER, worked ? 'done' : 'failed');
    timer = setTimeout(() => move(0, 'idle'), SHOW_RESULT);
  }

  /**
   * At its top the browser scrolls the list only one way; pulls the other way come to us. The style
   * sheet says so, because a change here makes the browser look at everything in the list.
   */
  function leaveTopToUs(): void {
    const action = list.scrollTop <= 0 ? '' : 'auto';
    if (list.style.touchAction !== action) list.style.touchAction = action;
  }
  function down(event: PointerEvent): void {
    const canPull = phase === 'idle' && event.pointerType === 'touch' && list.scrollTop <= 0;
    finger = canPull ? { id: event.pointerId, startY: event.clientY } : null;
  }
  function pull(event: PointerEvent): void {
    if (event.pointerId !== finger?.id) return;
    const way = event.clientY - finger.startY;
    if (phase === 'idle' && way < 8) return;
    if (phase === 'idle') list.setPointerCapture(event.pointerId); // no tap on the row below
    // The farther it is pulled, the heavier it gets.
    const eased = FARTHEST * (1 - Math.exp(-Math.max(way, 0) / (FARTHEST * 1.4)));
    move(eased, 'pulling');
  }
  function release(event: PointerEvent): void {
    if (event.pointerId !== finger?.id) return;
    finger = null;
    if (phase !== 'pulling') return;
    if (event.type === 'pointerup' && distance >= TRIGGER) void load();
    else move(0, 'idle');
  }

  const closing = new AbortController();
  const options = { passive: true, signal: closing.signal };
  onScrolled(list, closing.signal, leaveTopToUs);
  list.addEventListener('pointerdown', down, options);
  list.addEventListener('pointermove', pull, options);
  list.addEventListener('pointerup', release, options);
  list.addEventListener('pointercancel', release, options);
  return () => {
    closing.abort();
    clearTimeout(timer);
  };
}
