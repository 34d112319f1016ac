/*
 * Maps asset paths to bare SVG shapes on a 24 grid, which have no svg element of their own and so
 * show only inside one, such as the one AssetPicture draws.
 */
import type { ReactNode } from 'react';

/**
 * The two check marks are equally large, so switching between them moves nothing: the filled disc
 * has radius 10, and the ring reaches 9.2 plus half its stroke of 1.6, also 10.
 */
export const accountDrawings: Record<string, ReactNode> = {
  'assets/images/wechat_icon.png': (
    <>
      <path
        d="M12 2.2c5.7 0 10.2 4 10.2 9s-4.5 9-10.2 9c-1.2 0-2.4-.2-3.5-.5l-3.7 2.1c-.4.2-.8-.1-.7-.5l.6-3.2C2.9 16.4 1.8 13.9 1.8 11.2c0-5 4.5-9 10.2-9z"
        fill="#2DBE60"
      />
      <g fill="none" stroke="#fff" strokeWidth="1.9" strokeLinecap="round">
        <path d="M8.2 9.1v1.3M15.8 9.1v1.3M8.3 13.9c2.1 2 5.3 2 7.4 0" />
      </g>
    </>
  ),
  'assets/images/icon_check.png': (
    <>
      <circle cx="12" cy="12" r="10" fill="#FF6421" />
      <path
        d="M7.5 12.3l3.2 3.2 6-6.5"
        fill="none"
        stroke="#fff"
        strokeWidth="2.2"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </>
  ),
  'assets/images/icon_uncheck.png': (
    <circle
      cx="12"
      cy="12"
      r="9.2"
      fill="#fff"
      fillOpacity=".12"
      stroke="#fff"
      strokeOpacity=".7"
      strokeWidth="1.6"
    />
  ),
};
