import { giveWay, runGivingWay } from '../../base/give-way';
import { spell } from '../../base/pinyin/pinyin';
import { sortInSteps } from '../../base/sort-in-steps';
import { mapInSteps, type Steps } from '../../base/steps';

const IDEOGRAPH = /[\u4e00-\u9fff]/;
/** An empty title comes last. */
const LAST = '\uffff';

/**
 * The alphabetical order of all titles that were ever listed, Chinese ones by their pinyin. Making a
 * title's key is slow, so it is made once; a list is then sorted by mere numbers.
 */
class TitleOrder {
  readonly #keys = new Map<string, string>();
  #places: ReadonlyMap<string, number> = new Map();
  #lastRun: Promise<unknown> = Promise.resolve();

  /** Answers each title's place; titles with the same key share one. */
  placesOf(titles: readonly string[], pause = giveWay): Promise<ReadonlyMap<string, number>> {
    // One after the other: a run that found its titles half learned would miss their places.
    const run = this.#lastRun.then(async () => {
      const fresh = await runGivingWay(this.#unknown(titles), pause);
      if (fresh.length === 0) return this.#places;
      const chinese = fresh.filter((title) => IDEOGRAPH.test(title));
      const spoken = await spell(chinese);
      chinese.forEach((title, index) => this.#keys.set(title, titleKey(spoken[index]!)));
      return runGivingWay(this.#learn(fresh), pause);
    });
    this.#lastRun = run.catch(() => {});
    return run;
  }

  *#unknown(titles: readonly string[]): Steps<string[]> {
    const fresh = new Set<string>();
    yield* mapInSteps(titles, (title) => this.#places.has(title) || fresh.add(title));
    return [...fresh];
  }

  *#learn(fresh: readonly string[]): Steps<ReadonlyMap<string, number>> {
    const keys = this.#keys;
    yield* mapInSteps(fresh, (title) => keys.has(title) || keys.set(title, titleKey(title)));
    const inOrder = yield* sortInSteps([...keys.keys()], (title) => keys.get(title)!);
    let place = 0;
    let last: string | undefined;
    const places = new Map<string, number>();
    yield* mapInSteps(inOrder, (title) => {
      const key = keys.get(title);
      if (key !== last) place++;
      last = key;
      places.set(title, place);
    });
    this.#places = places;
    return this.#places;
  }
}

/** The first letter decides, blanks before it do not count; then the whole title. */
function titleKey(spoken: string): string {
  if (spoken === '') return LAST;
  return `${spoken.trimStart().charAt(0)}${spoken}`.toLowerCase();
}

/** One for all lists. */
export const titleOrder = new TitleOrder();
