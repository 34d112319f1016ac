/*
 * Supplies the app's logo, a few plain icons and a large scene of tilted posters, as SVG fragments
 * keyed by asset path. The scene is computed when the module loads: a table of hues and offsets is
 * laid out as a grid, and each hue becomes one small poster. Nothing is random, so the wall looks
 * the same every time.
 */
import type { ReactNode } from 'react';
import TimeIcon from '~icons/ic/round-access-time';
import CastIcon from '~icons/ic/round-cast';
import FavoriteIcon from '~icons/ic/round-favorite-border';
import SearchIcon from '~icons/ic/round-search';
import SyncIcon from '~icons/ic/round-sync';

/**
 * This and the width keep the ratio of the 52 by 74 box in which a poster is drawn; another ratio
 * would leave gaps inside its frame.
 */
const POSTER_HEIGHT = 7.4;
/**
 * With the gap of .65 a column takes 5.85, so the four begin at .4, 6.25, 12.1 and 17.95.
 */
const POSTER_WIDTH = 5.2;
/**
 * Each column starts above the square and ends below it: from -3.4, the fourth poster spans 20.75
 * to 28.15. No hue may occur twice, because it serves as React key and as part of the clip path's
 * id.
 */
const columns = [
  { hues: [255, 20, 160, 300], top: -3.4 },
  { hues: [48, 285, 215, 100], top: -6.6 },
  { hues: [330, 185, 35, 262], top: -2.2 },
  { hues: [140, 5, 240, 60], top: -5.4 },
];

/** A wall of posters, each with a scene of its own, and a button to begin. */
const posterWall = (
  <>
    <linearGradient id="wall" x2="0" y2="1">
      <stop stopColor="#2A1E4A" />
      <stop offset="1" stopColor="#C65A3A" />
    </linearGradient>
    <path d="M0 0h24v24H0z" fill="url(#wall)" />
    <g transform="rotate(-9 12 12)">
      {columns.map(({ hues, top }, column) =>
        hues.map((hue, row) => (
          <Poster
            key={hue}
            hue={hue}
            x={0.4 + column * (POSTER_WIDTH + 0.65)}
            y={top + row * (POSTER_HEIGHT + 0.65)}
          />
        )),
      )}
    </g>
    <circle cx="12" cy="11" r="3.1" fill="#fff" fillOpacity=".94" />
    <path
      d="M11.1 9.5v3l2.5-1.5z"
      fill="#FF6421"
      stroke="#FF6421"
      strokeWidth=".5"
      strokeLinejoin="round"
    />
  </>
);

/**
 * Must stay a function declaration: the wall above already refers to it while the module loads,
 * which a const down here would not allow.
 */
function Poster({ hue, x, y }: { hue: number; x: number; y: number }) {
  // Hue also places the shapes: 255 puts the sun at 14 + 5 = 19 and the peak at 12 + 3 = 15.
  const sky = `oklch(0.72 0.13 ${hue})`;
  const ground = `oklch(0.4 0.11 ${hue + 25})`;
  // Lies between sky and ground in both lightness and hue, so the hills recede.
  const middle = `oklch(0.55 0.13 ${hue + 12})`;
  // The hills run to the edges, so the clip path is what rounds the poster's corners.
  return (
    <svg x={x} y={y} width={POSTER_WIDTH} height={POSTER_HEIGHT} viewBox="0 0 52 74">
      <clipPath id={`poster-${hue}`}>
        <rect width="52" height="74" rx="5" />
      </clipPath>
      <g clipPath={`url(#poster-${hue})`}>
        <path d="M0 0h52v74H0z" style={{ fill: sky }} />
        <circle cx={14 + (hue % 25)} cy="24" r="8" fill="#fff" fillOpacity=".75" />
        <path d={`M0 52L${12 + (hue % 14)} 34 30 50l10-10 12 11v30H0z`} style={{ fill: middle }} />
        <path d="M0 60q26-14 52 2v20H0z" style={{ fill: ground }} />
      </g>
    </svg>
  );
}

/** A gradient is looked for by its id, and one on a covered page is not found. */
const logo = (id: string) => (
  <>
    <linearGradient id={id} x2="1" y2="1">
      <stop stopColor="#FF8C42" />
      <stop offset="1" stopColor="#FF4500" />
    </linearGradient>
    <rect x="1" y="1" width="22" height="22" rx="6.5" fill={`url(#${id})`} />
    <path
      d="M6.6 7.4l5 9.4 5.8-9.4"
      fill="none"
      stroke="#fff"
      strokeWidth="3"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </>
);

/**
 * Keys are matched exactly, including the capital letter in one of them. The two logos look the
 * same but pass different ids, so each refers to its own gradient.
 */
export const homeDrawings: Record<string, ReactNode> = {
  'assets/images/home_logo.png': logo('home-logo'),
  'assets/images/app_icon.png': logo('app-icon'),
  'assets/images/ic_search.png': <SearchIcon component="g" />,
  'assets/images/icon_search_tiny.png': <SearchIcon component="g" />,
  'assets/images/Icon_time.png': <TimeIcon component="g" />,
  'assets/images/ic_like.png': <FavoriteIcon component="g" />,
  'assets/images/ic_device_binding.png': <CastIcon component="g" />,
  'assets/images/ic_loading.png': <SyncIcon component="g" />,
  'assets/images/empty_content.png': posterWall,
};
