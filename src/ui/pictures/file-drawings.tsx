/*
 * Draws the signs of file lists as SVG fragments keyed by asset path. The kinds of file share one
 * sheet of paper and differ in its colour and the sign on it, while the folder and the button
 * signs are drawn whole.
 */
import type { ReactNode } from 'react';

/**
 * The sheet spans 5 to 19 across and 2 to 22 down, with its folded corner ending at 7. The sign is
 * painted last, so it must keep below the fold and within the edges.
 */
const sheet = (fill: string, sign: ReactNode) => (
  <>
    <path
      d="M5 4.5A2.5 2.5 0 0 1 7.5 2H14l5 5v12.5a2.5 2.5 0 0 1-2.5 2.5h-9A2.5 2.5 0 0 1 5 19.5z"
      fill={fill}
    />
    <path d="M14 2l5 5h-3.5A1.5 1.5 0 0 1 14 5.5z" fill="#fff" fillOpacity=".55" />
    {sign}
  </>
);

/**
 * The folder's front starts at 10.5 and is painted over its back, which leaves the tab visible
 * above.
 */
export const fileDrawings: Record<string, ReactNode> = {
  'assets/images/icon_file_folder.png': (
    <>
      <path
        d="M2 6.5A2.5 2.5 0 0 1 4.5 4h4.2c.7 0 1.3.3 1.8.8l1.2 1.4h7.8A2.5 2.5 0 0 1 22 8.7V18a2.5 2.5 0 0 1-2.5 2.5h-15A2.5 2.5 0 0 1 2 18z"
        fill="#FFB13D"
      />
      <path d="M2 10.5h20V18a2.5 2.5 0 0 1-2.5 2.5h-15A2.5 2.5 0 0 1 2 18z" fill="#FFCB6B" />
    </>
  ),
  'assets/images/icon_file_video.png': sheet(
    '#FF7A45',
    <path d="M10 11.2v6l5-3z" fill="#fff" stroke="#fff" strokeLinejoin="round" />,
  ),
  'assets/images/icon_file_audio.png': sheet(
    '#7C76C8',
    <path d="M10.5 17.8V11l4.5-1v6.5" fill="none" stroke="#fff" strokeWidth="1.5" />,
  ),
  'assets/images/icon_file_image.png': sheet(
    '#35B58A',
    <path d="M7.5 18l3-4.2 2 2.4 1.5-1.7L16.5 18z" fill="#fff" />,
  ),
  'assets/images/icon_file_text.png': sheet(
    '#9AA4B5',
    <path d="M8.5 11.5h7M8.5 14.5h7M8.5 17.5h4" stroke="#fff" strokeWidth="1.5" />,
  ),
  // Signs at the buttons of file lists; they take the colour of the text.
  'assets/images/icon_sort.png': (
    <path
      d="M4 7h10M4 12h7M4 17h4M18 6v12m0 0l3-3m-3 3l-3-3"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.8"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  ),
  'assets/images/ic_top.png': (
    <path
      d="M7 14.5l5-5 5 5"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.8"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  ),
};
