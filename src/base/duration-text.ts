/** Milliseconds as 59:05 or 1:02:03; empty for nothing. */
export function formatDuration(milliseconds: number | null | undefined): string {
  if (milliseconds === null || milliseconds === undefined) return '';
  // Rounds down: 59,999 ms still reads 0:59.
  const seconds = Math.floor(milliseconds / 1000);
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  const twoDigits = (part: number) => `${part}`.padStart(2, '0');
  const rest = twoDigits(seconds % 60);
  // 3,723,000 ms are 3723 s, so 1 h, 2 min and 3 s: 1:02:03. Minutes are padded only behind hours.
  return hours >= 1 ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`;
}
