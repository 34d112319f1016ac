/** The number that stands for the file itself among the qualities of a film. */
export const ORIGIN = 100;

/** The quality of a picture of this size: 1 is below 480 lines, 5 is 2160. */
export function definitionOfSize(width: number, height: number): number {
  if (width >= 3840 || height >= 2160) return 5;
  if (width >= 1920 || height >= 1080) return 4;
  if (width >= 1280 || height >= 720) return 3;
  return width >= 720 || height >= 480 ? 2 : 1;
}
