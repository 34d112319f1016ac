import { HostError } from '../../src/host/host';
import type { MediaAddress } from './media-source';
import type { Menu, Panel } from './menus';

/** The same film in one of its qualities. */
export interface Definition {
  /** From 1, below 480 lines, to 5, 2160 lines; 100 is the file itself. */
  readonly size: number;
  readonly address: MediaAddress;
}

const names: Readonly<Record<number, string>> = {
  1: '流畅',
  2: '480P',
  3: '720P',
  4: '1080P',
  5: '4K',
  100: '原画',
};

/** The file for whoever wants it, else the best stream that is no larger than wished. */
export function chooseDefinition(
  definitions: readonly Definition[],
  wished: number,
): Definition | null {
  const sorted = definitions.filter(canPlay).toSorted((one, other) => other.size - one.size);
  return sorted.find(({ size }) => size <= wished) ?? sorted.at(-1) ?? null;
}

/** Browsers do not play lists of pieces. */
function canPlay({ address }: Definition): boolean {
  return !/\.m3u8|type=M3U8/i.test(address.url);
}

export class DefinitionMenu implements Menu {
  readonly name = 'definition';

  constructor(
    private readonly definitions: readonly Definition[],
    private playing: number,
    /** Goes on in the other quality where the film stands, and remembers it for other films. */
    private readonly change: (definition: Definition) => Promise<unknown>,
  ) {}

  label(): string {
    return names[this.playing] ?? '清晰度';
  }

  open(): Panel {
    const sorted = this.definitions.toSorted((one, other) => other.size - one.size);
    return {
      title: '清晰度',
      choices: sorted.map((definition) => ({
        label: names[definition.size] ?? '其他',
        isChosen: definition.size === this.playing,
        choose: () => this.#choose(definition),
      })),
    };
  }

  async #choose(definition: Definition): Promise<void> {
    if (!canPlay(definition)) throw new HostError('unreadable', '浏览器不能播放这种清晰度');
    this.playing = definition.size;
    await this.change(definition);
  }
}
