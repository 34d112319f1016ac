/*
 * Gives the signs of the tab bar, two for each tab, as contents for an svg of 24 by 24. The
 * helpers set paint on a group and the shapes inherit it, so one path constant can serve both
 * states and keeps its place when the tab is chosen.
 */
import type { ReactNode } from 'react';

/** A sign of the tab bar: a line while unchosen, filled and orange when chosen. */
const line = (sign: ReactNode) => (
  <g
    fill="none"
    stroke="currentColor"
    strokeWidth="1.7"
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    {sign}
  </g>
);
/**
 * The stroke stays as wide as in the line form, so the filled sign has the same outer size.
 */
const filled = (sign: ReactNode) => (
  <g fill="#FF6421" stroke="#FF6421" strokeWidth="1.7" strokeLinecap="round" strokeLinejoin="round">
    {sign}
  </g>
);
/**
 * Spread onto a child, this overrides the group's orange; the width of 1.7 is still inherited.
 */
const cut = { fill: 'none', stroke: '#fff' };

/**
 * Closed and ending at y 20, where the door that is appended for the unchosen sign begins.
 */
const house = 'M4 10.8 12 4l8 6.8V18a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2z';
const screen =
  'M5.5 5h13A2.5 2.5 0 0 1 21 7.5v9a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 3 16.5v-9A2.5 2.5 0 0 1 5.5 5z';
/**
 * Its sides lie at x 3 and 21, so the appended M3 11.5h18 runs exactly from edge to edge.
 */
const folder =
  'M3 8a2.5 2.5 0 0 1 2.5-2.5h3.6l2.3 2.5h7.1A2.5 2.5 0 0 1 21 10.5v6a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 3 16.5z';
/** One line: where two half-transparent ones cross, a dark spot would show. */
const notes =
  'M9.7 17a2.7 2.7 0 1 1-5.4 0a2.7 2.7 0 1 1 5.4 0V6.8l10-2.3V15a2.7 2.7 0 1 1-5.4 0a2.7 2.7 0 1 1 5.4 0';
const shoulders = 'M4.5 20c.6-3.7 3.6-5.8 7.5-5.8s6.9 2.1 7.5 5.8z';

/**
 * The chosen music sign does not use the notes path: the group's fill would also colour the space
 * between the stems.
 */
export const tabDrawings: Record<string, ReactNode> = {
  'assets/images/icon_home_unfocus.png': line(<path d={`${house}M9.5 20v-5h5v5`} />),
  'assets/images/icon_home.png': filled(
    <>
      <path d={house} />
      <path d="M9.8 16h4.4" {...cut} />
    </>,
  ),
  'assets/images/icon_video_unfocus.png': line(
    <>
      <path d={screen} />
      <path d="M10.3 9.3v5.4l4.4-2.7z" />
    </>,
  ),
  'assets/images/icon_video.png': filled(
    <>
      <path d={screen} />
      <path d="M10.3 9.3v5.4l4.4-2.7z" fill="#fff" stroke="#fff" />
    </>,
  ),
  'assets/images/icon_music_normal.png': line(<path d={notes} />),
  'assets/images/icon_music_pressed.png': filled(
    <>
      <circle cx="7" cy="17" r="2.7" />
      <circle cx="17" cy="15" r="2.7" />
      <path d="M9.7 17V6.8l10-2.3V15" fill="none" strokeWidth="2.4" />
    </>,
  ),
  'assets/images/icon_upload_unfocus.png': line(<path d={`${folder}M3 11.5h18`} />),
  'assets/images/icon_upload.png': filled(
    <>
      <path d={folder} />
      <path d="M7 14.5h6" {...cut} />
    </>,
  ),
  'assets/images/icon_profile_unfocus.png': line(
    <>
      <circle cx="12" cy="8" r="3.8" />
      <path d={shoulders} />
    </>,
  ),
  'assets/images/icon_profile.png': filled(
    <>
      <circle cx="12" cy="8" r="3.8" />
      <path d={shoulders} />
    </>,
  ),
};
