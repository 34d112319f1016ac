/**
 * Whether something that was stored at this date is older than so many milliseconds. A date that is yet
 * to come was written by a wrong clock, and counts as old.
 */
export function isOlder(storedAt: number, lifetime: number): boolean {
  const age = Date.now() - storedAt;
  return age < 0 || age > lifetime;
}
