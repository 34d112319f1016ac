import { createElement, memo, type SVGProps } from 'react';

interface SvgIconProps extends Omit<SVGProps<SVGSVGElement>, 'fontSize'> {
  /** "g" puts the icon into a drawing of ours. */
  component?: 'svg' | 'g';
  fontSize?: 'small' | 'medium';
}

export type SvgIcon = ReturnType<typeof createSvgIcon>;

type Shape = [element: 'path' | 'circle', attributes: Record<string, string>];

/** Every icon of the icon set is made with this when the app is built (see scripts/icons.ts). */
export function createSvgIcon(shapes: Shape[]) {
  const drawing = shapes.map(([element, attributes], index) =>
    createElement(element, { key: index, ...attributes }),
  );
  return memo(({ component = 'svg', fontSize, className, ...props }: SvgIconProps) => {
    const names = ['icon', fontSize === 'small' && 'small-icon', className];
    const shown = { className: names.filter(Boolean).join(' '), ...props };
    if (component === 'g') return <g {...(shown as SVGProps<SVGGElement>)}>{drawing}</g>;
    return (
      <svg viewBox="0 0 24 24" aria-hidden="true" {...shown}>
        {drawing}
      </svg>
    );
  });
}
