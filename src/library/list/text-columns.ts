import { type Pause, runGivingWay } from '../../base/give-way';
import { oncePerList } from '../../base/once-per-list';
import { mapInSteps } from '../../base/steps';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { releaseDateOf } from './sort-orders';

type Rows = readonly ScraperMediaEntity[];

const textsOf = {
  mediaType: (media: ScraperMediaEntity) => media.mediaType,
  genreIds: (media: ScraperMediaEntity) => media.genreIds,
  year: (media: ScraperMediaEntity) => releaseDateOf(media)?.split('-')[0] ?? null,
};

/** Whether a title is wanted, as far as one of its texts decides it. */
export interface TextTest {
  readonly of: keyof typeof textsOf;
  fits(text: string | null): boolean;
}

/** Whole libraries share a few hundred texts: each title holds the number of its own. */
interface Column {
  readonly texts: readonly (string | null)[];
  readonly numbers: readonly number[];
}

const columns = oncePerList(async (library: Rows, pause: Pause) => {
  const read = (of: TextTest['of']) => runGivingWay(columnOf(library, textsOf[of]), pause);
  return {
    mediaType: await read('mediaType'),
    genreIds: await read('genreIds'),
    year: await read('year'),
  };
});

function* columnOf(library: Rows, textOf: (media: ScraperMediaEntity) => string | null) {
  const known = new Map<string | null, number>();
  const numbers: number[] = yield* mapInSteps(library, (media): number => {
    const text = textOf(media);
    let number = known.get(text);
    if (number === undefined) {
      number = known.size;
      known.set(text, number);
    }
    return number;
  });
  return { texts: [...known.keys()], numbers } satisfies Column;
}

/** Reads the library ahead of the user's choice. */
export const prepareTextTests = columns.prepare;

/** Tests each different text once. Answers a 1 for each title that passes everything. */
export async function passing(library: Rows, tests: readonly TextTest[]): Promise<Uint8Array> {
  const passes = new Uint8Array(library.length).fill(1);
  const known = await columns.get(library);
  for (const { of, fits } of tests) {
    const { texts, numbers } = known[of];
    const fitting = texts.map(fits);
    for (let place = 0; place < passes.length; place++) {
      if (!fitting[numbers[place]!]) passes[place] = 0;
    }
  }
  return passes;
}
