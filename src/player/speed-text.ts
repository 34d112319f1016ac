/** "1.0X", "1.25X". */
export function speedText(speed: number): string {
  const rounded = Math.round(speed * 100) / 100;
  return `${Number.isInteger(rounded) ? rounded.toFixed(1) : rounded}X`;
}
