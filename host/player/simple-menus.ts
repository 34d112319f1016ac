import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { speedText } from '../../src/player/speed-text';
import type { Menu, Panel } from './menus';
import type { EpisodeChoice, Playback } from './playback';

const speeds = [0.5, 0.75, 1, 1.25, 1.5, 2];

/** How fast this film plays; the next one begins as the settings say. */
export class SpeedMenu implements Menu {
  readonly name = 'speed';

  constructor(
    private speed: number,
    private readonly change: (speed: number) => unknown,
  ) {}

  label(): string {
    return this.speed === 1 ? '倍速' : speedText(this.speed);
  }

  open(): Panel {
    return {
      title: '播放速度',
      choices: speeds.toReversed().map((speed) => ({
        label: speedText(speed),
        isChosen: speed === this.speed,
        choose: () => {
          this.speed = speed;
          return this.change(speed);
        },
      })),
    };
  }
}

/** The episodes of a season, in their order. */
export function episodeMenu(
  episodes: readonly EpisodeChoice[],
  start: (playback: Playback) => void,
): Menu {
  const choices = episodes.map(({ label, note, isPlaying, play }) => ({
    label,
    note,
    isChosen: isPlaying,
    choose: () => start(play()),
  }));
  return { name: 'episodes', label: () => '选集', open: () => ({ title: '选集', choices }) };
}

/** Which sounds a film has. A browser plays the first and offers no other; null for a single one. */
export function soundMenu(audios: NonNullable<ZelMediaDetailInfo['audios']>): Menu | null {
  if (audios.length < 2) return null;
  const choices = audios.map(({ title, language, format, formatString }, index) => ({
    label: title || language || `音轨 ${index + 1}`,
    note: [title && language, format, formatString].filter(Boolean).join(' · '),
    isChosen: index === 0,
    choose: () => {},
  }));
  const panel = { title: '音轨', note: '浏览器只能播放第一条音轨', choices };
  return { name: 'sound', label: () => '音轨', open: () => panel };
}

/** The menus that have no button of their own. */
export function moreMenu(menus: readonly Menu[]): Menu {
  const names: Readonly<Record<string, string>> = {
    speed: '播放速度',
    definition: '清晰度',
    subtitle: '字幕',
    sound: '音轨',
    episodes: '选集',
    skip: '跳过片头片尾',
  };
  const choices = menus.map((menu) => ({
    label: names[menu.name] ?? menu.label(),
    leadsOn: true,
    choose: () => menu.open(),
  }));
  return { name: 'more', label: () => '更多', open: () => ({ title: '更多', choices }) };
}
