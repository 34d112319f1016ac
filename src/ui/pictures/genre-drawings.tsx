import type { SvgIconComponent } from '@mui/icons-material';
import HistoryIcon from '@mui/icons-material/AccountBalance';
import FantasyIcon from '@mui/icons-material/AutoAwesome';
import ThrillerIcon from '@mui/icons-material/Bolt';
import FamilyIcon from '@mui/icons-material/Cottage';
import SoapIcon from '@mui/icons-material/Diversity1';
import AdventureIcon from '@mui/icons-material/Explore';
import RomanceIcon from '@mui/icons-material/Favorite';
import CrimeIcon from '@mui/icons-material/Fingerprint';
import PoliticsIcon from '@mui/icons-material/Flag';
import ActionAdventureIcon from '@mui/icons-material/Hiking';
import WesternIcon from '@mui/icons-material/Landscape';
import TvMovieIcon from '@mui/icons-material/LiveTv';
import ActionIcon from '@mui/icons-material/LocalFireDepartment';
import PlaceholderIcon from '@mui/icons-material/LocalMovies';
import TalkIcon from '@mui/icons-material/Mic';
import WarIcon from '@mui/icons-material/MilitaryTech';
import MusicIcon from '@mui/icons-material/MusicNote';
import NewsIcon from '@mui/icons-material/Newspaper';
import HorrorIcon from '@mui/icons-material/Nightlight';
import DocumentaryIcon from '@mui/icons-material/Public';
import MysteryIcon from '@mui/icons-material/QuestionMark';
import ScifiIcon from '@mui/icons-material/RocketLaunch';
import ComedyIcon from '@mui/icons-material/SentimentVerySatisfied';
import ScifiFantasyIcon from '@mui/icons-material/SmartToy';
import DramaIcon from '@mui/icons-material/TheaterComedy';
import AnimationIcon from '@mui/icons-material/Toys';
import RealityIcon from '@mui/icons-material/Videocam';
import type { ReactNode } from 'react';

/** Each genre has a white glyph and a hue of its own, in degrees of the colour circle. */
const genres: Record<string, [hue: number, glyph: SvgIconComponent]> = {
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

const asset = (name: string) => `assets/images/genre_${name}.png`;
const light = (hue: number) => `oklch(0.7 0.14 ${hue})`;
const deep = (hue: number) => `oklch(0.52 0.14 ${hue + 18})`;

/** The parts of a genre's drawing, for frames that are no square. */
export function genreArt(image: string): { gradient: string; glyph: ReactNode } {
  const name = Object.keys(genres).find((each) => asset(each) === image) ?? 'placeholder';
  const [hue, Glyph] = genres[name]!;
  return {
    gradient: `linear-gradient(135deg, ${light(hue)}, ${deep(hue)})`,
    glyph: <Glyph component="g" />,
  };
}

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
