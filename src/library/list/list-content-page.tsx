/*
 * Puts the list page together: the grid or a note in its place, a bar while titles are being
 * picked, and the services behind them. The view only reads the state, and as an observer it is
 * drawn again when the list or the selection changes. `listContentServices` turns the app's shared
 * objects into the narrow interface that the state asks for, and the page definition joins the
 * two.
 */
import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { VideoCollections } from '../../collections/kinds';
import { DatabaseRepository } from '../../database/database-repository';
import { ListContentRoute } from '../../routes/routes';
import { ScraperMediaHelper } from '../../scanner/scraper-media-helper';
import { sourceNews } from '../../sync/sync-services';
import { Page } from '../../ui/page';
import { CollectionBar } from '../collections/collection-bar';
import { LibraryStore } from '../library-store';
import { type ListContentServices, ListContentState } from './list-content-state';
import { ListHeader } from './list-header';
import { MediaGrid } from './media-grid';
import { NoMedia } from './no-media';

/** A page of its own, and the second tab of the main page. */
export const ListContentView = observer(({ state }: { state: ListContentState }) => {
  // While a person's titles are loading the grid stays away even if there are rows, and `NoMedia`
  // takes its place. The bar waits for the first ticked title, but the grid is told of it as soon
  // as there is a picker.
  const { displayed, picker } = state;
  return (
    <Page header={<ListHeader state={state} />}>
      {displayed.length > 0 && !state.person?.isLoading ? (
        <MediaGrid
          arrangement={state.arrangement}
          media={displayed}
          picker={picker}
          isUnderBar={picker !== null}
        />
      ) : (
        <NoMedia state={state} />
      )}
      {picker && picker.selected.size > 0 && (
        <CollectionBar
          {...{ picker, displayed }}
          choice={null}
          countText={(count) => `已选择${count}项`}
        />
      )}
    </Page>
  );
});

export function listContentServices(): ListContentServices {
  return {
    library: locator.get(LibraryStore),
    // Without a connection the titles of all connections of that type are returned.
    titlesOf: (type, connection) => {
      const repository = locator.get(DatabaseRepository);
      return connection
        ? repository.getScraperMediaByScraperTypeAndConnectionId(type, connection)
        : repository.getScraperMediaByScraperType(type);
    },
    events: locator.get(AppEventBus),
    api: locator.get(VelmoraApiService),
    collections: locator.get(VideoCollections),
    // The pending news of the sources is heard first, and the rescan starts only when that has
    // ended; if it fails, there is no rescan.
    async rescanUnknownMedia(signal) {
      await sourceNews().hearAll();
      await locator.get(ScraperMediaHelper).rescanUnknownMedia(signal);
    },
  };
}

export const ListContentPage = definePage(ListContentRoute, {
  createState: ({ args, scope, close }) =>
    new ListContentState(listContentServices(), args, scope, () => close()),
  view: ListContentView,
});
