/** An element with its style and what lies in it. */
export function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  style: Partial<CSSStyleDeclaration>,
  ...inside: (Node | string)[]
): HTMLElementTagNameMap[Name] {
  const made = document.createElement(name);
  Object.assign(made.style, style);
  made.append(...inside);
  return made;
}

/** Above everything that the app draws. */
export const above = '2147483000';
