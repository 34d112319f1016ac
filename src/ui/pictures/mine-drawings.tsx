/*
 * Supplies the drawings of a profile page, its menu and a camera view, as SVG fragments keyed by
 * asset path. Three kinds are composed here: coloured tiles with a white sign, translucent round
 * buttons, and a landscape that fills the whole square. The rest are mostly icons of the set
 * without a colour of their own here. Helpers take the sign as a ready element and only place and
 * colour it, so an icon must be passed as a group, not as an svg with its own size. Everything is
 * built once, when the module loads.
 */
import type { ReactNode } from 'react';
import DownloadsIcon from '~icons/ic/outline-download-for-offline';
import PenIcon from '~icons/ic/outline-edit';
import AboutIcon from '~icons/ic/outline-info';
import GuideIcon from '~icons/ic/outline-school';
import SettingsIcon from '~icons/ic/outline-settings';
import ShareIcon from '~icons/ic/outline-share';
import SubtitlesIcon from '~icons/ic/outline-subtitles';
import FolderIcon from '~icons/ic/round-auto-awesome-motion';
import GiftIcon from '~icons/ic/round-card-giftcard';
import ChildIcon from '~icons/ic/round-child-care';
import CopyIcon from '~icons/ic/round-content-copy';
import TorchIcon from '~icons/ic/round-flashlight-on';
import PictureIcon from '~icons/ic/round-image';
import FilmIcon from '~icons/ic/round-movie';
import MusicIcon from '~icons/ic/round-music-note';
import AlbumIcon from '~icons/ic/round-photo-library';
import PlayIcon from '~icons/ic/round-play-circle-outline';
import ScanIcon from '~icons/ic/round-qr-code-scanner';
import PreferencesIcon from '~icons/ic/round-tune';

/** A white sign on a soft square; each tile has a colour of its own. */
const tile = (name: string, hue: number, sign: ReactNode) => (
  <>
    <linearGradient id={name} x2="1" y2="1">
      <stop style={{ stopColor: `oklch(0.79 0.13 ${hue})` }} />
      <stop offset="1" style={{ stopColor: `oklch(0.64 0.19 ${hue - 14})` }} />
    </linearGradient>
    <rect x="2" y="2" width="20" height="20" rx="6.5" fill={`url(#${name})`} />
    <g color="#fff" transform="translate(6 6) scale(.5)">
      {sign}
    </g>
  </>
);

/** Lies over the camera's picture. */
const glassButton = (sign: ReactNode) => (
  <>
    <circle cx="12" cy="12" r="12" fill="#fff" fillOpacity=".2" />
    <g color="#fff" transform="translate(6.6 6.6) scale(.45)">
      {sign}
    </g>
  </>
);

/** An open-air cinema at dusk. */
const summerCinema = (
  <>
    <linearGradient id="dusk" x2="0" y2="1">
      <stop stopColor="#2B2157" />
      <stop offset=".55" stopColor="#B5486B" />
      <stop offset="1" stopColor="#FF9A5A" />
    </linearGradient>
    <path d="M0 0h24v24H0z" fill="url(#dusk)" />
    <g fill="#fff">
      <circle cx="4" cy="6.6" r=".09" />
      <circle cx="7.6" cy="5" r=".07" />
      <circle cx="10.4" cy="7.3" r=".06" />
      <circle cx="2" cy="9.6" r=".06" />
      <circle cx="13.1" cy="5.1" r=".09" />
      <circle cx="18.4" cy="9.8" r=".07" />
    </g>
    <circle cx="12.6" cy="11.3" r="3.1" fill="#FFD9A8" fillOpacity=".16" />
    <circle cx="12.6" cy="11.3" r="2.1" fill="#FFD9A8" fillOpacity=".85" />
    <path d="M0 13.600l4.2-2.8 4 3 3.4-2.2 4.6 3 3.6-3.4 4.2 2.700V24H0z" fill="#6B2F62" />
    <path d="M0 16.400q6-3 12-.9t12-1.700V24H0z" fill="#43214F" />
    <path d="M0 19q8-1.8 14-.5t10-.8V24H0z" fill="#2C1639" />
  </>
);

/**
 * The first argument of a tile becomes its gradient's id and must be unique in the document, or
 * one tile could show another's colours. The second is the hue of the light corner; the dark one
 * lies 14 degrees lower, so 48 runs to 34. Signs are centred by their offsets: 6 + 12 + 6 in a
 * tile and 6.6 + 10.8 + 6.6 on a round button. In the portrait, the shoulders end exactly on the
 * rim of the disc: their corner at 4.8, 21.6 is 7.2 across and 9.6 down from the centre, which
 * makes a distance of 12, the disc's radius.
 */
export const mineDrawings: Record<string, ReactNode> = {
  'assets/images/profile_bg.png': summerCinema,
  'assets/images/profile_profile_picture.png': (
    <>
      <circle cx="12" cy="12" r="12" fill="#FFE3D5" />
      <circle cx="12" cy="9.6" r="3.9" fill="#FF8A50" />
      <path d="M4.8 21.600a7.2 7.2 0 0 1 14.4 0A12 12 0 0 1 4.8 21.600z" fill="#FF8A50" />
    </>
  ),
  'assets/images/ic_scan_code.png': <ScanIcon component="g" />,
  'assets/images/ic_image_exit.png': <PictureIcon component="g" />,
  'assets/images/ic_name_edit.png': <PenIcon component="g" />,
  'assets/images/image_movie.png': tile('tile-film', 48, <FilmIcon component="g" />),
  'assets/images/image_music.png': tile('tile-music', 300, <MusicIcon component="g" />),
  'assets/images/image_folder.png': tile('tile-folder', 250, <FolderIcon component="g" />),
  'assets/images/image_gift.png': tile('tile-gift', 20, <GiftIcon component="g" />),
  'assets/images/ic_playback_settings.png': <PlayIcon component="g" />,
  'assets/images/ic_subtitles_and_audio_tracks.png': <SubtitlesIcon component="g" />,
  'assets/images/ic_general_settings.png': <SettingsIcon component="g" />,
  'assets/images/ic_preferences.png': <PreferencesIcon component="g" />,
  'assets/images/ic_mode.png': <ChildIcon component="g" />,
  'assets/images/ic_download.png': <DownloadsIcon component="g" />,
  'assets/images/ic_share.png': <ShareIcon component="g" />,
  'assets/images/ic_guide.png': <GuideIcon component="g" />,
  'assets/images/ic_about_us.png': <AboutIcon component="g" />,
  'assets/images/ic_copy.png': <CopyIcon component="g" />,
  'assets/images/icon_electrichandtorch.png': glassButton(<TorchIcon component="g" />),
  'assets/images/icon_photoalbum.png': glassButton(<AlbumIcon component="g" />),
};
