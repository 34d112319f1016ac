/*
 * Turns the items of the home tab's rows into cards, with one component per kind of item. None of
 * them holds state: the data comes in as props, and so does the tap handler of a history entry.
 * The collection, series and server cards build a route from their props and push it on appRouter.
 */
import { memo } from 'react';
import { appRouter } from '../../app/navigator';
import type { UserCollectionDetailVo } from '../../backend/collections';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { getMediaName, unknownFileName } from '../../database/library/title-names';
import {
  libraryName,
  libraryRoute,
  type ServerLibrary,
} from '../../media-servers/server-libraries';
import { MovieCollectionRoute, UserCollectionDetailRoute } from '../../routes/routes';
import { Card } from '../../ui/cards/card';
import { tmdbImageUrl } from '../../ui/pictures/picture-services';
import {
  buildCollectionItemWidget100,
  buildMediaItemWidget100,
  posterOf,
} from '../cards/media-cards';
import { getHistoryInfo } from './home-texts';
import type { MediaServers, ServerRow } from './server-rows';

/**
 * memo skips the drawing as long as media is the same object, so a redraw of the row around it
 * costs little. A changed title has to arrive as a new object to be seen.
 */
export const MediaCard = memo(({ media }: { media: ScraperMediaEntity }) =>
  buildMediaItemWidget100(media),
);

interface HistoryCardProps {
  /**
   * Narrows HistoryWithMedia to entries that have a title, so the caller must drop the others
   * first.
   */
  entry: HistoryWithMedia & { media: ScraperMediaEntity };
  onOpen: (media: ScraperMediaEntity) => void;
}

/**
 * The picture's main source is backdropSrc, with a TMDB image made from backdropPath as the
 * fallback. The tap hands the title to onOpen, so the caller decides between playing it and
 * opening its page.
 */
export const HistoryCard = ({ entry: { history, media }, onOpen }: HistoryCardProps) => (
  <Card
    shape="wide"
    picture={{
      url: media.backdropSrc,
      fallbackUrl: tmdbImageUrl(media.backdropPath, 'w1280'),
      fileName: unknownFileName(media),
    }}
    title={getMediaName(media)}
    subtitle={getHistoryInfo(history)}
    onTap={() => onOpen(media)}
  />
);

interface CollectionCardProps {
  collection: UserCollectionDetailVo;
  /** The first title in it, if the library has it. */
  first: ScraperMediaEntity | null;
}

/**
 * `||` gives the placeholder to an empty name as well as to a missing one. The card can be tapped
 * even when first is null, since the route needs just the collection.
 */
export const UserCollectionCard = ({ collection, first }: CollectionCardProps) => (
  <Card
    shape="poster"
    picture={posterOf(first)}
    title={collection.name || '未命名合集'}
    onTap={() => void appRouter.push(UserCollectionDetailRoute({ collection }))}
  />
);

interface SeriesCardProps {
  collection: BelongsCollection;
  mediaList: ScraperMediaEntity[];
}

/**
 * The members travel in the route together with the collection, so the page receives the list this
 * card was last drawn with.
 */
export const SeriesCard = ({ collection, mediaList }: SeriesCardProps) =>
  buildCollectionItemWidget100(
    collection,
    () => void appRouter.push(MovieCollectionRoute({ collection, mediaList })),
  );

interface ServerCardProps {
  server: ServerRow;
  library: ServerLibrary;
  servers: MediaServers;
}

/**
 * The route gets the connection's id and the service type, while the picture is made from the
 * whole connection.
 */
export function ServerLibraryCard({ server, library, servers }: ServerCardProps) {
  const { connection, serviceType } = server;
  const route = libraryRoute(library, { connectionId: connection.id ?? '', serviceType });
  return (
    <Card
      shape="wide"
      picture={servers.libraryImage(connection, library)}
      title={libraryName(library)}
      onTap={() => void appRouter.push(route)}
    />
  );
}
