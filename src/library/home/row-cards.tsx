import { memo } from 'react';
import { appRouter } from '../../app/navigator';
import { EmbyListRoute, MovieCollectionRoute, UserCollectionDetailRoute } from '../../app/routes';
import type { UserCollectionDetailVo } from '../../backend/collections';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { ScraperMediaEntity } from '../../database/entities/scraper-media-entity';
import type { HistoryWithMedia } from '../../database/history-operations';
import { getMediaName } from '../../database/title-names';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { BackdropImageWidget, PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { buildCollectionItemWidget100, buildMediaItemWidget100 } from '../cards/media-cards';
import type { ServerRow } from './home-sections';
import { getHistoryInfo } from './home-texts';
import styles from './row-cards.module.css';
import { isMovieLibrary, type MediaServers, type ServerLibrary } from './server-rows';

export const MediaCard = memo(({ media }: { media: ScraperMediaEntity }) =>
  buildMediaItemWidget100(media),
);

interface HistoryCardProps {
  entry: HistoryWithMedia & { media: ScraperMediaEntity };
  onOpen: (media: ScraperMediaEntity) => void;
}

export const HistoryCard = ({ entry: { history, media }, onOpen }: HistoryCardProps) => (
  <button type="button" className={styles.wide} onClick={() => onOpen(media)}>
    <span className={styles.frame}>
      <BackdropImageWidget backdropSrc={media.backdropSrc} backdropPath={media.backdropPath} />
    </span>
    <span className={styles.name}>{getMediaName(media)}</span>
    <span className={styles.info}>{getHistoryInfo(history)}</span>
  </button>
);

interface CollectionCardProps {
  collection: UserCollectionDetailVo;
  /** The first title in it, if the library has it. */
  first: ScraperMediaEntity | null;
}

export const UserCollectionCard = ({ collection, first }: CollectionCardProps) => (
  <button
    type="button"
    className={styles.poster}
    onClick={() => void appRouter.push(UserCollectionDetailRoute({ collection }))}
  >
    <span className={styles.frame}>
      <PosterImageWidget
        posterSrc={first?.posterSrc}
        posterPath={first?.posterPath}
        borderRadius={10}
      />
    </span>
    <span className={styles.name}>{collection.name || '未命名合集'}</span>
  </button>
);

interface SeriesCardProps {
  collection: BelongsCollection;
  mediaList: ScraperMediaEntity[];
}

export const SeriesCard = ({ collection, mediaList }: SeriesCardProps) => (
  <button
    type="button"
    className={styles.plain}
    onClick={() => void appRouter.push(MovieCollectionRoute({ collection, mediaList }))}
  >
    {buildCollectionItemWidget100(collection)}
  </button>
);

interface ServerCardProps {
  server: ServerRow;
  library: ServerLibrary;
  servers: MediaServers;
}

export function ServerLibraryCard({ server, library, servers }: ServerCardProps) {
  const { connection, serviceType } = server;
  const isMovies = isMovieLibrary(library);
  const title = library.Name || (isMovies ? '电影' : '动漫');
  const { url, headers } = servers.libraryImage(connection, library);
  const open = () =>
    void appRouter.push(
      EmbyListRoute({
        connectionId: connection.id ?? '',
        parentId: library.Id ?? '',
        title,
        mediaType: isMovies ? 'movie' : 'series',
        serviceType,
      }),
    );
  return (
    <button type="button" className={styles.wide} onClick={open}>
      <span className={styles.frame}>
        <CachedImageWidget imageUrl={url} httpHeaders={headers} />
      </span>
      <span className={styles.name}>{title}</span>
    </button>
  );
}
