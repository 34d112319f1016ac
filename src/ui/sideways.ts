/**
 * Rows and carousels that move sideways lie inside pagers that do the same. The innermost one under
 * the finger wins: it carries these attributes, and what lies around it asks `movesSideways` where a
 * touch began before it follows it.
 */
export const sideways = { 'data-sideways': '' };

export function movesSideways(target: EventTarget | null): boolean {
  const inner = target instanceof Element ? target.closest('[data-sideways]') : null;
  return inner !== null && inner.scrollWidth > inner.clientWidth;
}
