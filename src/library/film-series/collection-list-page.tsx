import { useMemo } from 'react';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import type { BelongsCollection } from '../../backend/title-lookup';
import { CollectionListRoute, MovieCollectionRoute } from '../../routes/routes';
import { Card } from '../../ui/cards/card';
import { CardGrid } from '../../ui/cards/card-grid';
import { Page } from '../../ui/page';
import { posterOf } from '../cards/media-cards';

type FilmSeriesList = Parameters<typeof CollectionListRoute>[0];

/** All film series of which the library has films. */
const CollectionListView = ({ state }: { state: FilmSeriesList }) => {
  const { belongsToCollectionList, belongsToCollectionMap } = state;
  const card = useMemo(
    () => (collection: BelongsCollection) => {
      const { id, name, poster_path: posterPath, collectionPosterSrc: posterSrc } = collection;
      const mediaList = (id !== null && belongsToCollectionMap.get(id)) || [];
      return (
        <Card
          key={id}
          shape="grid"
          picture={posterOf({ posterPath, posterSrc })}
          title={name ?? ''}
          subtitle={`${mediaList.length}部`}
          onTap={() => void appRouter.push(MovieCollectionRoute({ collection, mediaList }))}
        />
      );
    },
    [belongsToCollectionMap],
  );
  return (
    <Page title="全部系列">
      <CardGrid items={belongsToCollectionList} card={card} isUnderBar={false} />
    </Page>
  );
};

export const CollectionListPage = definePage(CollectionListRoute, {
  createState: ({ args }) => args,
  view: CollectionListView,
});
