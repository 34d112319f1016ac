import { runGivingWay } from '../../base/give-way';
import type { Steps } from '../../base/steps';

type ToPinyin = (title: string) => readonly string[];

const IDEOGRAPH = /[\u4e00-\u9fff]/;
/** An empty title comes last. */
const LAST = '\uffff';
const TITLES_PER_STEP = 400;

/**
 * The alphabetical order of all titles that were ever listed, Chinese ones by their pinyin. Making a
 * title's key is slow, so it is made once; a list is then sorted by mere numbers.
 */
export class TitleOrder {
  readonly #keys = new Map<string, string>();
  #inOrder: string[] = [];
  #places: ReadonlyMap<string, number> | null = null;

  constructor(private readonly loadPinyin: () => Promise<ToPinyin> = pinyinOfPackage) {}

  /** Answers each title's place; titles with the same key share one. */
  async placesOf(titles: readonly string[]): Promise<ReadonlyMap<string, number>> {
    await runGivingWay(this.#learn(titles, await this.loadPinyin()));
    this.#places ??= this.#count();
    return this.#places;
  }

  *#learn(titles: readonly string[], toPinyin: ToPinyin): Steps<void> {
    for (let next = 0; next < titles.length; ) {
      const fresh: string[] = [];
      for (; next < titles.length && fresh.length < TITLES_PER_STEP; next++) {
        const title = titles[next]!;
        if (this.#keys.has(title)) continue;
        this.#keys.set(title, titleKey(title, toPinyin));
        fresh.push(title);
      }
      if (fresh.length > 0) this.#insert(fresh);
      yield;
    }
  }

  /** Sorting a list that is in order but for its end takes hardly more than reading it. */
  #insert(fresh: readonly string[]): void {
    const key = (title: string) => this.#keys.get(title)!;
    const sorted = [...fresh].sort((a, b) => compareTexts(key(a), key(b)));
    this.#inOrder = this.#inOrder.concat(sorted);
    this.#inOrder.sort((a, b) => compareTexts(key(a), key(b)));
    this.#places = null;
  }

  #count(): ReadonlyMap<string, number> {
    const places = new Map<string, number>();
    let place = 0;
    let last: string | undefined;
    for (const title of this.#inOrder) {
      const key = this.#keys.get(title);
      if (key !== last) place++;
      last = key;
      places.set(title, place);
    }
    return places;
  }
}

/** The first letter decides, blanks before it do not count; then the whole title. */
function titleKey(title: string, toPinyin: ToPinyin): string {
  if (title === '') return LAST;
  const spoken = IDEOGRAPH.test(title) ? toPinyin(title).join('') : title;
  return `${spoken.trimStart().charAt(0)}${spoken}`.toLowerCase();
}

function compareTexts(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

/** The dictionary is large, and most starts of the app need none. */
async function pinyinOfPackage(): Promise<ToPinyin> {
  const { pinyin } = await import('pinyin-pro');
  return (title) => pinyin(title, { toneType: 'none', type: 'array', v: true });
}

/** One for all lists. */
export const titleOrder = new TitleOrder();
