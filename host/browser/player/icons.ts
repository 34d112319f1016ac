/** Drawn on a grid of 24. */
const paths = {
  back: 'M15.5 4.5 8 12l7.5 7.5',
  play: 'M8 5.2v13.6c0 .8.9 1.3 1.6.9l10.6-6.8c.6-.4.6-1.4 0-1.8L9.6 4.3C8.9 3.9 8 4.4 8 5.2z',
  pause: 'M7.5 4.5h2.5v15H7.5zM14 4.5h2.5v15H14z',
  again: 'M5 12a7 7 0 1 0 2.2-5.1M7.5 3v4.2h4.2',
  rewind: 'M4.5 12a7.5 7.5 0 1 0 2.3-5.4M7 3v4h4',
  forward: 'M19.5 12a7.5 7.5 0 1 1-2.3-5.4M17 3v4h-4',
  check: 'M5 12.5 10 17.5 19.5 7',
  next: 'M9.5 5.5 16 12l-6.5 6.5',
  speed: 'M5.6 18.5a9 9 0 1 1 12.8 0M12 13.5l3.8-4.6M11.2 13.5a.8.8 0 1 0 1.6 0 .8.8 0 1 0-1.6 0',
  definition:
    'M3.5 6.5a1.5 1.5 0 0 1 1.5-1.5h14a1.5 1.5 0 0 1 1.5 1.5v11a1.5 1.5 0 0 1-1.5 1.5H5a1.5 1.5 0 0 1-1.5-1.5zM7 9.2v5.6M7 12h3.6M10.6 9.2v5.6M13.8 9.2v5.6h1.2a2.2 2.2 0 0 0 2.2-2.2v-1.2a2.2 2.2 0 0 0-2.2-2.2z',
  subtitle:
    'M3.5 6.5a1.5 1.5 0 0 1 1.5-1.5h14a1.5 1.5 0 0 1 1.5 1.5v11a1.5 1.5 0 0 1-1.5 1.5H5a1.5 1.5 0 0 1-1.5-1.5zM7 12h3M13 12h4M7 15.3h6M16 15.3h1',
  sound:
    'M9 17.5V5.8l10-2v11.7M9 17.5a2.5 2.5 0 1 1-5 0 2.5 2.5 0 1 1 5 0M19 15.5a2.5 2.5 0 1 1-5 0 2.5 2.5 0 1 1 5 0',
  episodes: 'M4 6h16M4 12h9M4 18h9M16.5 12.2v6.6l4.5-3.3z',
  more: 'M4.6 12a.7.7 0 1 0 1.4 0 .7.7 0 1 0-1.4 0M11.3 12a.7.7 0 1 0 1.4 0 .7.7 0 1 0-1.4 0M18 12a.7.7 0 1 0 1.4 0 .7.7 0 1 0-1.4 0',
} as const;
/**
 * The names follow the table's keys, so removing a drawing breaks its callers at compile time.
 */
export type IconName = keyof typeof paths;

/**
 * These are painted solid. The rest stay unfilled, since a fill would close an open stroke such as
 * the angle of `back` into a wedge.
 */
const filled: readonly IconName[] = ['play', 'pause'];

/**
 * Gives markup for `innerHTML`, without a size: the style sheets set that, and `currentColor`
 * takes the colour of the button around it. The label goes in unescaped, so it must hold no markup
 * characters; the player passes '10'.
 */
export function icon(name: IconName, label = ''): string {
  const look = filled.includes(name)
    ? 'fill="currentColor" stroke="currentColor" stroke-width="1"'
    : 'fill="none" stroke="currentColor" stroke-width="1.7"';
  // The text would inherit the outline look of the svg, so it sets its own fill and drops the
  // stroke. With its anchor in the middle, x=12 centres it on the grid.
  const text = label
    ? `<text x="12" y="14.9" text-anchor="middle" font-size="7.5" font-weight="600" fill="currentColor" stroke="none">${label}</text>`
    : '';
  return `<svg viewBox="0 0 24 24" stroke-linecap="round" stroke-linejoin="round" ${look}><path d="${paths[name]}"/>${text}</svg>`;
}
