import type { ReactNode } from 'react';

/** What stands where a picture is missing: a pale sign in the middle of the frame. */
const sign = (content: ReactNode) => (
  <g fill="none" stroke="#B7BBC7" strokeWidth=".55" strokeLinecap="round" strokeLinejoin="round">
    {content}
  </g>
);

const HEART =
  'M12 20.6l-1.3-1.2C5.9 15 3 12.4 3 9.1 3 6.5 5.1 4.5 7.6 4.5c1.7 0 3.4.9 4.4 2.4 1-1.5 2.7-2.4 4.4-2.4C18.9 4.5 21 6.5 21 9.1c0 3.3-2.9 5.9-7.7 10.3z';

export const pictureDrawings: Record<string, ReactNode> = {
  'assets/images/default_poster.png': sign(
    <>
      <rect x="7.5" y="8.5" width="9" height="7" rx="1.1" />
      <path d="M9.6 8.5v7M14.4 8.5v7M7.5 10.8h2.1M7.5 13.2h2.1M14.4 10.8h2.1M14.4 13.2h2.1" />
    </>,
  ),
  'assets/images/ep_image.png': sign(
    <>
      <rect x="6.5" y="8" width="11" height="8" rx="1.3" />
      <path d="M11 10.4v3.2l2.6-1.6z" fill="#B7BBC7" />
    </>,
  ),
  'assets/images/ic_like_check.png': <path d={HEART} fill="#FF6421" />,
  'assets/images/ic_like_uncheck.png': (
    <path d={HEART} fill="#000" fillOpacity=".25" stroke="#fff" strokeWidth="1.5" />
  ),
};
