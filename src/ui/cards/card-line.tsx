import { type ReactNode, useState } from 'react';
import { LongList } from '../lists/long-list';

/** The space of a card in such a row: its width with the gap after it, and its height. */
const places = {
  poster: { width: 102, height: 178 },
  series: { width: 112, height: 161 },
  square: { width: 102, height: 133 },
} as const;

/** Before the first card of a `SectionRow`. */
const MARGIN = 16;

interface CardLineProps<Item> {
  items: readonly Item[];
  /** That of the cards which `draw` makes. */
  shape: keyof typeof places;
  /** The same function as long as the cards look the same. */
  draw: (item: Item) => ReactNode;
}

/** The cards of a `SectionRow` that has no end: only those in sight are drawn. */
export function CardLine<Item>({ items, shape, draw }: CardLineProps<Item>) {
  const { width, height } = places[shape];
  const [row, setRow] = useState<HTMLElement | null>(null);
  const findRow = (line: HTMLElement | null) =>
    setRow(line?.closest<HTMLElement>('[data-sideways]') ?? null);
  return (
    <div ref={findRow} style={{ flex: 'none', height }}>
      {row && (
        <LongList
          items={items}
          movesSideways
          itemSize={width}
          scroller={row}
          startMargin={MARGIN}
          draw={draw}
        />
      )}
    </div>
  );
}
