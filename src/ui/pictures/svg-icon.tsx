import { memo, type ReactNode, type SVGProps } from 'react';

interface SvgIconProps extends Omit<SVGProps<SVGSVGElement>, 'fontSize'> {
  /** "g" puts the icon into a drawing of ours. */
  component?: 'svg' | 'g';
  fontSize?: 'small' | 'medium';
}

/**
 * What every icon of the icon library is made with. It takes the place of the library's own function
 * (see vite.config.ts), which brings a styling system along for each of them.
 */
export function createSvgIcon(drawing: ReactNode) {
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
