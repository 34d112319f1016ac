/*
 * Shows one film series with its poster, its name and a button for each film that leads to the
 * film's details. The films come with the route and are checked against the library at each draw,
 * so one that was removed or taken for another title no longer appears.
 */
import { observer } from 'mobx-react-lite';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { seriesFilmTitle } from '../../database/library/title-names';
import { MediaDetailRoute, MovieCollectionRoute } from '../../routes/routes';
import { PictureBar } from '../../ui/picture-bar';
import { PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { getGenreNames } from '../genres';
import { LibraryStore } from '../library-store';
import styles from './film-series.module.css';
import { filmsOf } from './series-films';

type FilmSeries = Parameters<typeof MovieCollectionRoute>[0] & { library: LibraryStore };

/** The films of one series, below its poster. */
const MovieCollectionView = observer(({ state }: { state: FilmSeries }) => {
  // `mediaList` dates from the opening of the page, so it goes through filmsOf before it is drawn.
  const { collection, mediaList, library } = state;
  // Without a poster source the bar gets an empty text and the poster is left out; the name is
  // shown all the same.
  const { collectionPosterSrc: posterSrc, poster_path: posterPath, name } = collection;
  return (
    <div className={styles.films}>
      <PictureBar picture={posterSrc ?? ''} usualColor="#343742" />
      <header className={styles.poster}>
        {posterSrc && <PosterImageWidget {...{ posterSrc, posterPath }} borderRadius={0} />}
        <h1>{name}</h1>
      </header>
      {filmsOf(collection.id, mediaList, library).map((media) => (
        <Film key={media.path} media={media} />
      ))}
    </div>
  );
});

/**
 * Draws from the row it is given and watches nothing itself. Genres "[28,12]" read "动作/冒险"; a text
 * that cannot be read leaves the line with its label alone.
 */
const Film = ({ media }: { media: ScraperMediaEntity }) => (
  <button
    type="button"
    className={styles.film}
    onClick={() => void appRouter.push(MediaDetailRoute({ mediaEntity: media }))}
  >
    <PosterImageWidget
      posterSrc={media.posterSrc}
      posterPath={media.posterPath}
      width={110}
      height={165}
      borderRadius={10}
    />
    <span className={styles.facts}>
      <b>{seriesFilmTitle(media)}</b>
      <span>{media.releaseDate}</span>
      <span>题材: {getGenreNames(media.genreIds)}</span>
      <span>语言: {media.originalLanguage}</span>
    </span>
  </button>
);

export const MovieCollectionPage = definePage(MovieCollectionRoute, {
  createState: ({ args }) => ({ ...args, library: locator.get(LibraryStore) }),
  view: MovieCollectionView,
  // A fixed answer, the same for every series and whether or not it has a poster.
  isDarkAtTop: () => true,
});
