import { giveWay, runGivingWay } from '../../base/give-way';
import { sortInSteps } from '../../base/sort-in-steps';
import { mapInSteps, type Steps } from '../../base/steps';

type ToPinyin = (title: string) => readonly string[];

const IDEOGRAPH = /[\u4e00-\u9fff]/;
/** An empty title comes last. */
const LAST = '\uffff';

/**
 * The alphabetical order of all titles that were ever listed, Chinese ones by their pinyin. Making a
 * title's key is slow, so it is made once; a list is then sorted by mere numbers.
 */
export class TitleOrder {
  readonly #keys = new Map<string, string>();
  #places: ReadonlyMap<string, number> = new Map();
  #lastRun: Promise<unknown> = Promise.resolve();

  constructor(private readonly loadPinyin: () => Promise<ToPinyin> = pinyinOfPackage) {}

  /** Answers each title's place; titles with the same key share one. */
  placesOf(titles: readonly string[], pause = giveWay): Promise<ReadonlyMap<string, number>> {
    // One after the other: a run that found its titles half learned would miss their places.
    const run = this.#lastRun.then(async () => {
      const toPinyin = await this.loadPinyin();
      return runGivingWay(this.#learn(titles, toPinyin), pause);
    });
    this.#lastRun = run.catch(() => {});
    return run;
  }

  *#learn(titles: readonly string[], toPinyin: ToPinyin): Steps<ReadonlyMap<string, number>> {
    const keys = this.#keys;
    const fresh = new Set(titles.filter((title) => !this.#places.has(title)));
    if (fresh.size === 0) return this.#places;
    yield* mapInSteps([...fresh], (title) => keys.set(title, titleKey(title, toPinyin)));
    const inOrder = yield* sortInSteps([...keys.keys()], (title) => keys.get(title)!);
    let place = 0;
    let last: string | undefined;
    const places = yield* mapInSteps(inOrder, (title): [string, number] => {
      const key = keys.get(title);
      if (key !== last) place++;
      last = key;
      return [title, place];
    });
    this.#places = new Map(places);
    return this.#places;
  }
}

/** The first letter decides, blanks before it do not count; then the whole title. */
function titleKey(title: string, toPinyin: ToPinyin): string {
  if (title === '') return LAST;
  const spoken = IDEOGRAPH.test(title) ? toPinyin(title).join('') : title;
  return `${spoken.trimStart().charAt(0)}${spoken}`.toLowerCase();
}

/** The dictionary is large, and most starts of the app need none. */
async function pinyinOfPackage(): Promise<ToPinyin> {
  const { pinyin } = await import('pinyin-pro');
  return (title) => pinyin(title, { toneType: 'none', type: 'array', v: true });
}

/** One for all lists. */
export const titleOrder = new TitleOrder();
