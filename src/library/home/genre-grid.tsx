/*
 * Draws the genres as a grid of buttons, each with the gradient and glyph that `genreArt` gives
 * for its image name. A click pushes the route that the cell brings with it, so the grid builds no
 * routes.
 */
import { appRouter } from '../../app/navigator';
import { genreArt } from '../../ui/pictures/genre-drawings';
import styles from './genre-grid.module.css';
import type { GenreCell } from './home-sections';

export const GenreGrid = ({ cells }: { cells: readonly GenreCell[] }) => (
  <section className={styles.section}>
    <h2>类别</h2>
    <div className={styles.grid}>
      {cells.map((cell) => (
        <Genre key={cell.name} cell={cell} />
      ))}
    </div>
  </section>
);

/**
 * The comparison with 0 yields false, which React does not draw; a bare `count` would print the 0.
 */
function Genre({ cell: { name, image, count, route } }: { cell: GenreCell }) {
  const { gradient, glyph } = genreArt(image);
  return (
    <button
      type="button"
      className={styles.cell}
      style={{ background: gradient }}
      onClick={() => void appRouter.push(route)}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        {glyph}
      </svg>
      <b>{name}</b>
      {count > 0 && <span>{count} 部</span>}
    </button>
  );
}
