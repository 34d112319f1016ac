/**
 * Tells of a list's movement before the list draws its new rows: where it stands can then be read
 * without making the browser lay out the page one more time.
 */
export function onScrolled(list: HTMLElement, run: () => void, signal: AbortSignal): void {
  list.addEventListener('scroll', run, { capture: true, passive: true, signal });
}
