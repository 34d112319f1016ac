/*
 * Both states of the like mark share one heart path, so switching between them changes the paint
 * and never the outline.
 */
import type { ReactNode } from 'react';

const HEART =
  'M12 20.6l-1.3-1.2C5.9 15 3 12.4 3 9.1 3 6.5 5.1 4.5 7.6 4.5c1.7 0 3.4.9 4.4 2.4 1-1.5 2.7-2.4 4.4-2.4C18.9 4.5 21 6.5 21 9.1c0 3.3-2.9 5.9-7.7 10.3z';

export const pictureDrawings: Record<string, ReactNode> = {
  'assets/images/ic_like_check.png': <path d={HEART} fill="#FF6421" />,
  'assets/images/ic_like_uncheck.png': (
    <path d={HEART} fill="#000" fillOpacity=".25" stroke="#fff" strokeWidth="1.5" />
  ),
};
