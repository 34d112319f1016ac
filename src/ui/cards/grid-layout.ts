/** Around the grid, and between its cells. */
export const MARGIN = 16;
const GAP = 12;

/** A cell is twice as high as wide; wide screens get more of them. */
export function gridLayout(width: number): { columns: number; rowHeight: number } {
  const room = width - 2 * MARGIN;
  const columns = Math.min(Math.max(Math.floor(room / 132), 3), 10);
  const cellWidth = (room - (columns - 1) * GAP) / columns;
  return { columns, rowHeight: cellWidth * 2 + GAP };
}
