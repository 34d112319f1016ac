/** Drawn on a grid of 24. */
const paths = {
  back: 'M15.5 4.5 8 12l7.5 7.5',
  play: 'M8 5.2v13.6c0 .8.9 1.3 1.6.9l10.6-6.8c.6-.4.6-1.4 0-1.8L9.6 4.3C8.9 3.9 8 4.4 8 5.2z',
  pause: 'M7.5 4.5h2.5v15H7.5zM14 4.5h2.5v15H14z',
  again: 'M5 12a7 7 0 1 0 2.2-5.1M7.5 3v4.2h4.2',
  rewind: 'M4.5 12a7.5 7.5 0 1 0 2.3-5.4M7 3v4h4',
  forward: 'M19.5 12a7.5 7.5 0 1 1-2.3-5.4M17 3v4h-4',
  subtitles:
    'M5.5 5h13A1.5 1.5 0 0 1 20 6.5v11a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 17.5v-11A1.5 1.5 0 0 1 5.5 5zM7 12h3M12.5 12H17M7 15.3h6M15.5 15.3H17',
} as const;
export type IconName = keyof typeof paths;

const filled: readonly IconName[] = ['play', 'pause'];

export function icon(name: IconName, label = ''): string {
  const look = filled.includes(name)
    ? 'fill="currentColor" stroke="currentColor" stroke-width="1"'
    : 'fill="none" stroke="currentColor" stroke-width="1.7"';
  const text = label
    ? `<text x="12" y="14.9" text-anchor="middle" font-size="7.5" font-weight="600" fill="currentColor" stroke="none">${label}</text>`
    : '';
  return `<svg viewBox="0 0 24 24" stroke-linecap="round" stroke-linejoin="round" ${look}><path d="${paths[name]}"/>${text}</svg>`;
}
