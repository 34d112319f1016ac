/** 65 seconds are "1:05", an hour more "1:01:05". */
export function clockText(seconds: number): string {
  // NaN, infinite and negative values count as 0. 3725.9 becomes 3725: 1 hour, 2 minutes, 5
  // seconds, so "1:02:05".
  const whole = Math.floor(Number.isFinite(seconds) ? Math.max(0, seconds) : 0);
  const two = (value: number) => String(value).padStart(2, '0');
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  return `${hours ? `${hours}:${two(minutes)}` : minutes}:${two(whole % 60)}`;
}
