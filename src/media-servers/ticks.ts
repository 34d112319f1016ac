/** Servers count time in ticks of 100 ns. */
const IN_A_MILLISECOND = 10_000;

export function ticksOf(milliseconds: number): number {
  return Math.round(milliseconds * IN_A_MILLISECOND);
}

/** Nothing counts as 0. */
export function millisecondsOf(ticks: number | null | undefined): number {
  return Math.round((ticks ?? 0) / IN_A_MILLISECOND);
}
