import type { Menu, MenuChoice, Panel } from './menus';

/** A stretch of a film that is jumped over; times are in milliseconds. */
export interface Skip {
  readonly name: '片头' | '片尾';
  readonly from: number;
  /** Null: up to the end, after which the next episode follows. */
  readonly to: number | null;
  /** A button leads past it; without this the film goes past it by itself. */
  readonly isOffered?: boolean;
}

/** What the user has set for all films: so much of the beginning and of the end, in milliseconds. */
export interface SkipRecord {
  readonly isSkipHeadEndOpen: boolean;
  readonly skipHead: number | null;
  readonly skipEnd: number | null;
}

/** The set lengths as stretches of a film of this length. */
export function fixedSkips(record: SkipRecord, duration: number): Skip[] {
  const { isSkipHeadEndOpen, skipHead, skipEnd } = record;
  const isOffered = !isSkipHeadEndOpen;
  const skips: Skip[] = [];
  if (skipHead && skipHead < duration)
    skips.push({ name: '片头', from: 0, to: skipHead, isOffered });
  if (skipEnd && skipEnd < duration) {
    skips.push({ name: '片尾', from: duration - skipEnd, to: null, isOffered });
  }
  return skips;
}

interface SkipTools {
  read(): SkipRecord;
  /** Holds for this film at once. */
  save(record: SkipRecord): Promise<unknown>;
  /** Where the film stands, and how long it is. */
  time(): { position: number; duration: number };
}

/** Sets how much is skipped, by the place where the film stands. */
export class SkipMenu implements Menu {
  readonly name = 'skip';

  constructor(private readonly tools: SkipTools) {}

  label(): string {
    return '片头片尾';
  }

  open(): Panel {
    const record = this.tools.read();
    const { position, duration } = this.tools.time();
    const { isSkipHeadEndOpen: isOpen, skipHead, skipEnd } = record;
    const save = (change: Partial<SkipRecord>) => () => this.tools.save({ ...record, ...change });
    const set = (change: Partial<SkipRecord>) => save({ ...change, isSkipHeadEndOpen: true });
    const clear: MenuChoice = {
      label: '清除时长',
      choose: save({ skipHead: null, skipEnd: null }),
    };
    return {
      title: '跳过片头片尾',
      choices: [
        {
          label: '自动跳过',
          note: isOpen ? '已开启' : '已关闭',
          isChosen: isOpen,
          choose: save({ isSkipHeadEndOpen: !isOpen }),
        },
        {
          label: '片头到这里结束',
          note: skipHead ? `现在跳过开头 ${lengthText(skipHead)}` : undefined,
          choose: set({ skipHead: Math.round(position) }),
        },
        {
          label: '片尾从这里开始',
          note: skipEnd ? `现在跳过结尾 ${lengthText(skipEnd)}` : undefined,
          choose: set({ skipEnd: Math.round(duration - position) }),
        },
        ...(skipHead || skipEnd ? [clear] : []),
      ],
    };
  }
}

function lengthText(milliseconds: number): string {
  const seconds = Math.round(milliseconds / 1000);
  const minutes = Math.floor(seconds / 60);
  return minutes ? `${minutes}分${seconds % 60}秒` : `${seconds}秒`;
}
