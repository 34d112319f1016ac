/** One measured figure of `npm run bench`: the value should stay at or below the limit. */
export type Figure = { name: string; value: number; unit: string; limit: number };

/** Where a figure should stand: why there is none. */
export type Failure = { name: string; failure: string };

type Part = () => Promise<readonly (Figure | Failure)[]>;

/** Parts that need nothing of each other: one that breaks off ends none of the others. */
export async function eachOf(parts: Readonly<Record<string, Part>>): Promise<(Figure | Failure)[]> {
  const figures: (Figure | Failure)[] = [];
  for (const [name, measure] of Object.entries(parts)) {
    try {
      figures.push(...(await measure()));
    } catch (error) {
      const { message, stack = '' } = error as Error;
      const place = /\w+\.bench\.ts:\d+/.exec(stack)?.[0] ?? '';
      figures.push({ name, failure: `${message.split('\n')[0]} ${place}` });
    }
  }
  return figures;
}
