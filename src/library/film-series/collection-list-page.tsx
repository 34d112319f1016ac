/*
 * Lists film series as cards with the number of their films and opens a series on a tap. The
 * series and their films come with the route, but they are checked against the library at each
 * draw. The list and the cards count with the same function, so a series that is shown has at
 * least one film.
 */
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import type { BelongsCollection } from '../../backend/title-lookup';
import { CollectionListRoute, MovieCollectionRoute } from '../../routes/routes';
import { Card } from '../../ui/cards/card';
import { CardGrid } from '../../ui/cards/card-grid';
import { Page } from '../../ui/page';
import { posterOf } from '../cards/media-cards';
import { LibraryStore } from '../library-store';
import { filmsOf } from './series-films';

type FilmSeriesList = Parameters<typeof CollectionListRoute>[0] & { library: LibraryStore };

/** All film series of which the library has films. */
const CollectionListView = observer(({ state }: { state: FilmSeriesList }) => {
  const card = useMemo(
    () => (collection: BelongsCollection) => <SeriesCard {...{ collection, state }} />,
    [state],
  );
  // A series whose films have all been removed or matched to something else is left out here.
  const shown = state.belongsToCollectionList.filter(({ id }) => filmsIn(state, id).length > 0);
  return (
    <Page title="全部系列">
      <CardGrid items={shown} card={card} isUnderBar={false} />
    </Page>
  );
});

interface SeriesCardProps {
  collection: BelongsCollection;
  state: FilmSeriesList;
}

const SeriesCard = observer(({ collection, state }: SeriesCardProps) => {
  const { id, name, poster_path: posterPath, collectionPosterSrc: posterSrc } = collection;
  // The same list gives the count and goes along to the series page. Of three films with one
  // removed since, the card says "2部" and passes on two.
  const mediaList = filmsIn(state, id);
  return (
    <Card
      shape="grid"
      picture={posterOf({ posterPath, posterSrc })}
      title={name ?? ''}
      subtitle={`${mediaList.length}部`}
      onTap={() => void appRouter.push(MovieCollectionRoute({ collection, mediaList }))}
    />
  );
});

function filmsIn({ belongsToCollectionMap, library }: FilmSeriesList, id: number | null) {
  // A null id is not looked up, and an id that the map lacks gives undefined; both end as an empty
  // list of films.
  return filmsOf(id, (id !== null && belongsToCollectionMap.get(id)) || [], library);
}

export const CollectionListPage = definePage(CollectionListRoute, {
  // The route's arguments are copied as they are. Only the library can bring news while the page
  // is open.
  createState: ({ args }) => ({ ...args, library: locator.get(LibraryStore) }),
  view: CollectionListView,
});
