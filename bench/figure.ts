/** One measured figure of `npm run bench`: the value should stay at or below the limit. */
export type Figure = { name: string; value: number; unit: string; limit: number };
