/*
 * Gives each genre a picture made of a white glyph on a two-colour gradient, both taken from one
 * table of hues and icons. The table is used in two forms: genreDrawings holds finished square
 * drawings under their asset paths, and genreArt hands out gradient and glyph separately. Both go
 * through the same helpers for path and colours, so a genre looks alike in either form, and a new
 * row in the table is enough to add one to both.
 */
import type { ReactNode } from 'react';
import HistoryIcon from '~icons/ic/baseline-account-balance';
import FantasyIcon from '~icons/ic/baseline-auto-awesome';
import ThrillerIcon from '~icons/ic/baseline-bolt';
import FamilyIcon from '~icons/ic/baseline-cottage';
import SoapIcon from '~icons/ic/baseline-diversity-1';
import AdventureIcon from '~icons/ic/baseline-explore';
import RomanceIcon from '~icons/ic/baseline-favorite';
import CrimeIcon from '~icons/ic/baseline-fingerprint';
import PoliticsIcon from '~icons/ic/baseline-flag';
import ActionAdventureIcon from '~icons/ic/baseline-hiking';
import WesternIcon from '~icons/ic/baseline-landscape';
import TvMovieIcon from '~icons/ic/baseline-live-tv';
import ActionIcon from '~icons/ic/baseline-local-fire-department';
import PlaceholderIcon from '~icons/ic/baseline-local-movies';
import TalkIcon from '~icons/ic/baseline-mic';
import WarIcon from '~icons/ic/baseline-military-tech';
import MusicIcon from '~icons/ic/baseline-music-note';
import NewsIcon from '~icons/ic/baseline-newspaper';
import HorrorIcon from '~icons/ic/baseline-nightlight';
import DocumentaryIcon from '~icons/ic/baseline-public';
import MysteryIcon from '~icons/ic/baseline-question-mark';
import ScifiIcon from '~icons/ic/baseline-rocket-launch';
import ComedyIcon from '~icons/ic/baseline-sentiment-very-satisfied';
import ScifiFantasyIcon from '~icons/ic/baseline-smart-toy';
import DramaIcon from '~icons/ic/baseline-theater-comedy';
import AnimationIcon from '~icons/ic/baseline-toys';
import RealityIcon from '~icons/ic/baseline-videocam';
import type { SvgIcon } from './svg-icon';

/** Each genre has a white glyph and a hue of its own, in degrees of the colour circle. */
const genres: Record<string, [hue: number, glyph: SvgIcon]> = {
  romance: [2, RomanceIcon],
  horror: [17, HorrorIcon],
  action: [31, ActionIcon],
  action_adventure: [45, ActionAdventureIcon],
  western: [58, WesternIcon],
  history: [72, HistoryIcon],
  comedy: [86, ComedyIcon],
  war: [100, WarIcon],
  war_politics: [114, PoliticsIcon],
  family: [128, FamilyIcon],
  adventure: [142, AdventureIcon],
  documentary: [156, DocumentaryIcon],
  reality_show: [170, RealityIcon],
  talk_show: [184, TalkIcon],
  news: [198, NewsIcon],
  crime: [212, CrimeIcon],
  thriller: [226, ThrillerIcon],
  scifi: [240, ScifiIcon],
  sci_fi_fantasy: [254, ScifiFantasyIcon],
  tvmovie: [268, TvMovieIcon],
  drama: [282, DramaIcon],
  mystery: [296, MysteryIcon],
  fantasy: [310, FantasyIcon],
  animation: [324, AnimationIcon],
  music: [338, MusicIcon],
  soap_opera: [350, SoapIcon],
  placeholder: [265, PlaceholderIcon],
};

/**
 * Keys of genreDrawings and the lookup in genreArt both depend on this exact pattern.
 */
const asset = (name: string) => `assets/images/genre_${name}.png`;
/**
 * Lightness and chroma are fixed, so genres differ in hue alone and the white glyph stands out
 * about equally on each.
 */
const light = (hue: number) => `oklch(0.7 0.14 ${hue})`;
/**
 * The dark end is also turned by 18 degrees: 31 becomes 49. A sum above 360 is fine, as CSS wraps
 * angles: 350 gives 368, which is 8.
 */
const deep = (hue: number) => `oklch(0.52 0.14 ${hue + 18})`;

/** The parts of a genre's drawing, for frames that are no square. */
export function genreArt(image: string): { gradient: string; glyph: ReactNode } {
  // The path is compared as a whole, so an unknown or empty one ends at the placeholder. That row
  // must therefore stay in the table.
  const name = Object.keys(genres).find((each) => asset(each) === image) ?? 'placeholder';
  // Cannot be undefined, since the name is either a key just found or the placeholder.
  const [hue, Glyph] = genres[name]!;
  // The gradient is a CSS background, running to the bottom right like the SVG one below. The
  // glyph is only a group and needs an svg around it.
  return {
    gradient: `linear-gradient(135deg, ${light(hue)}, ${deep(hue)})`,
    glyph: <Glyph component="g" />,
  };
}

/**
 * The gradient's id contains the genre's name, so that genres on the same page do not take each
 * other's colours. The glyph is halved to 12 units and moved by 6, which centres it.
 */
export const genreDrawings: Record<string, ReactNode> = Object.fromEntries(
  Object.entries(genres).map(([name, [hue, Glyph]]) => [
    asset(name),
    <g key={name} color="#fff">
      <linearGradient id={`genre-${name}`} x2="1" y2="1">
        <stop style={{ stopColor: light(hue) }} />
        <stop offset="1" style={{ stopColor: deep(hue) }} />
      </linearGradient>
      <path d="M0 0h24v24H0z" fill={`url(#genre-${name})`} />
      <g transform="translate(6 6) scale(.5)">
        <Glyph component="g" />
      </g>
    </g>,
  ]),
);
