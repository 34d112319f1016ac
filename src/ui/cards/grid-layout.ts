/** Around the grid, and between its cells. */
export const MARGIN = 16;
const GAP = 12;

/** How high a cell is that is so wide. */
export type CellHeight = (width: number) => number;

/** A poster with two lines below it. */
export const posterCell: CellHeight = (width) => width * 2;
/** A square cover with two lines below it. */
export const coverCell: CellHeight = (width) => width + 46;

/** Wide screens get more cells, not larger ones. */
export function gridLayout(
  width: number,
  cell: CellHeight,
): { columns: number; rowHeight: number } {
  const room = width - 2 * MARGIN;
  const columns = Math.min(Math.max(Math.floor(room / 132), 3), 10);
  const cellWidth = (room - (columns - 1) * GAP) / columns;
  return { columns, rowHeight: cell(cellWidth) + GAP };
}
