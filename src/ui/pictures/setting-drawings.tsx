import type { ReactNode } from 'react';

/** A switch is wider than high: it shows the middle of the grid. */
const drawSwitch = (track: string, at: number) => (
  <>
    <rect y="4.420" width="24" height="15.160" rx="7.580" fill={track} />
    <circle cx={at} cy="12" r="6.200" fill="#fff" />
  </>
);

export const settingDrawings: Record<string, ReactNode> = {
  'assets/images/switch_on.png': drawSwitch('#FF6421', 16.42),
  'assets/images/switch_off.png': drawSwitch('#D9D9D9', 7.58),
};
