/*
 * Supplies drawings as SVG fragments keyed by asset path, for AssetPicture to merge into its table
 * and put inside its 24 by 24 svg. Some are icons of the set used as they are, some are icons
 * recoloured or shrunk, and the rest are composed here from plain shapes and letter outlines. The
 * elements are built once when the module loads, and each use of a name shows the same element.
 */
import type { ReactNode } from 'react';
import DownloadIcon from '~icons/ic/outline-file-download';
import VideoIcon from '~icons/ic/outline-movie';
import SubtitleIcon from '~icons/ic/outline-subtitles';
import RemoveIcon from '~icons/ic/round-delete-outline';
import EditIcon from '~icons/ic/round-edit-note';
import MoreIcon from '~icons/ic/round-more-horiz';
import SoundIcon from '~icons/ic/round-music-note';
import PersonIcon from '~icons/ic/round-person';
import StarIcon from '~icons/ic/round-star';
import { letterOutlines } from './letter-outlines';

/** A site that rates films, by the letter that it is known by. */
const site = (letter: keyof typeof letterOutlines, color: string) => (
  <>
    <rect width="24" height="24" rx="7" fill={color} />
    <path d={letterOutlines[letter]} fill="#fff" />
  </>
);

/** A moon over hills, in whatever colour lies below. */
const quietNight = (
  <g fill="#fff">
    {[6.4, 4.6, 2.7].map((radius) => (
      <circle key={radius} cx="14.5" cy="8.2" r={radius} fillOpacity=".055" />
    ))}
    <path d="M0 14.4l4.6-3.6 4.2 3.4 4.4-4.6 5.2 4.8 2.6-2 3 2.2V24H0z" fillOpacity=".05" />
    <path d="M0 17l3.4-2.2 5 3.2 5.4-4 4.6 3.4 5.6-2.6V24H0z" fillOpacity=".06" />
  </g>
);

/**
 * Icons get component="g" because they land inside an svg that already exists. The shrunken ones
 * are moved as well, since scaling starts at the top left corner: at .375 the icon is 9 units
 * wide, and 7.5 + 9 + 7.5 makes 24, so it stands in the middle. At .75 it is 18 wide with 3 on
 * either side, but sits a little low, with 3.6 above and 2.4 below. The night scene has no ground
 * of its own; its white shapes are so faint that they need a coloured surface behind them.
 */
export const detailDrawings: Record<string, ReactNode> = {
  'assets/images/lanfanqie.png': site('番', '#E2553B'),
  'assets/images/douban.png': site('豆', '#3A9D62'),
  'assets/images/tmdb.png': site('T', '#2A93B8'),
  'assets/images/imdb.png': site('I', '#C8921A'),
  'assets/images/score.png': <StarIcon component="g" style={{ color: '#FFB648' }} />,
  'assets/images/episode_default_bg.png': quietNight,
  'assets/images/actor_image.png': (
    <g fill="#fff" fillOpacity=".55" transform="translate(3 3.6) scale(.75)">
      <PersonIcon component="g" />
    </g>
  ),
  'assets/images/default_image.png': (
    <g fill="#fff" fillOpacity=".4" transform="translate(7.5 7.5) scale(.375)">
      <VideoIcon component="g" />
    </g>
  ),
  'assets/images/ic_more.png': <MoreIcon component="g" />,
  'assets/images/ic_video.png': <VideoIcon component="g" />,
  'assets/images/ic_music.png': <SoundIcon component="g" />,
  'assets/images/ic_text.png': <SubtitleIcon component="g" />,
  'assets/images/ic_log.png': <EditIcon component="g" />,
  'assets/images/ic_update.png': <DownloadIcon component="g" />,
  'assets/images/remove_lib.png': <RemoveIcon component="g" />,
};
