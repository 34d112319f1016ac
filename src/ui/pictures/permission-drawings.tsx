/*
 * Draws the two pictures for storage and camera, keyed by asset path. Both pass through one helper
 * that lays the same pale ground under them, and both need an svg of 24 by 24 around them.
 */
import type { ReactNode } from 'react';

/**
 * The sign comes last because SVG paints in document order: placed earlier, it would vanish under
 * the disc, which covers nearly the whole grid.
 */
const scene = (sign: ReactNode) => (
  <>
    <circle cx="12" cy="12" r="11.5" fill="#FFF1EA" />
    <circle cx="3.6" cy="6" r="1" fill="#FFC9AE" />
    <circle cx="20.8" cy="17.4" r=".7" fill="#FFC9AE" />
    {sign}
  </>
);

/** What the app asks for, on the page that says why. */
export const permissionDrawings: Record<string, ReactNode> = {
  'assets/images/sdcard_imga.png': scene(
    <>
      <path
        d="M7.5 6.300A1.3 1.3 0 0 1 8.8 5h4.900l3 3v9.700a1.3 1.3 0 0 1-1.3 1.300H8.800a1.3 1.3 0 0 1-1.3-1.300z"
        fill="#FF8A50"
      />
      <path
        d="M9.4 6.700v2M11.3 6.700v2M13.2 6.700v2"
        stroke="#fff"
        strokeWidth=".9"
        strokeLinecap="round"
      />
      <rect x="9" y="11.2" width="6.2" height="5.8" rx=".8" fill="#fff" />
      <path d="M11.2 12.700v2.800l2.4-1.400z" fill="#FF6421" />
    </>,
  ),
  'assets/images/carmera_imga.png': scene(
    <>
      <path
        d="M5.5 9.300A1.5 1.5 0 0 1 7 7.800h1.700l1-1.500h4.600l1 1.500H17a1.5 1.5 0 0 1 1.5 1.500v6.400a1.5 1.5 0 0 1-1.5 1.500H7a1.5 1.5 0 0 1-1.5-1.500z"
        fill="#FF8A50"
      />
      <circle cx="12" cy="12.3" r="3.3" fill="#fff" />
      <circle cx="12" cy="12.3" r="2" fill="#FF6421" />
      <circle cx="12.7" cy="11.6" r=".5" fill="#fff" />
    </>,
  ),
};
