/**
 * Follows a list's movement in two steps: first everybody reads where it stands, then they draw. A
 * drawing between two readings would make the browser lay out the page once more.
 */
export function onScrolled<Place>(
  list: HTMLElement,
  signal: AbortSignal,
  read: () => Place,
  draw?: (place: Place) => void,
): void {
  let place: Place;
  const reading = () => {
    place = read();
  };
  // On the list itself, listeners that capture come before all others.
  list.addEventListener('scroll', reading, { capture: true, passive: true, signal });
  if (draw) list.addEventListener('scroll', () => draw(place), { passive: true, signal });
}
