/**
 * Rows and slides that move sideways lie inside pagers that do the same. The innermost one under the
 * finger wins: it carries one of these attributes, and what lies around it asks `movesSideways` where
 * a touch began before it follows it.
 */
export const sideways = { 'data-sideways': '' };
/** The same for what moves by its own means, not by the browser's scrolling. */
export const sidewaysAlways = { 'data-sideways': 'always' };

export function movesSideways(target: EventTarget | null): boolean {
  const inner = target instanceof Element ? target.closest<HTMLElement>('[data-sideways]') : null;
  if (!inner) return false;
  return inner.dataset.sideways === 'always' || inner.scrollWidth > inner.clientWidth;
}
