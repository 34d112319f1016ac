/*
 * Sets a white line sign on a coloured disc for each kind of toast.
 */
import type { ReactNode } from 'react';

const disc = (fill: string, sign: ReactNode) => (
  <>
    <circle cx="12" cy="12" r="10" fill={fill} />
    <g fill="none" stroke="#fff" strokeWidth="2.2" strokeLinecap="round" strokeLinejoin="round">
      {sign}
    </g>
  </>
);

/**
 * The tiny strokes of v.1 show as dots, because round caps widen them to 2.2.
 */
export const toastDrawings: Record<string, ReactNode> = {
  'assets/images/icon_success_big.png': disc('#34C77B', <path d="M7.5 12.4l3.1 3.1 6-6.6" />),
  'assets/images/icon_reminder_big.png': disc('#FF6421', <path d="M12 11.2v5.3M12 7.6v.1" />),
  'assets/images/icon_reminder_warring.png': disc('#FFB020', <path d="M12 7v5.8M12 16.4v.1" />),
};
