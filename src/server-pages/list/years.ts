const FIRST_FILMS = 1880;

/** Single years, a decade, or all before the earliest decade, as servers want them: one by one. */
export function yearsOf(selected: readonly string[]): string {
  const years = selected.flatMap((option) => {
    if (option === '更早') return range(FIRST_FILMS, 1979);
    const year = Number.parseInt(option, 10);
    return option.endsWith('S') ? range(year, year + 9) : [year];
  });
  return [...new Set(years)].join(',');
}

function range(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}
