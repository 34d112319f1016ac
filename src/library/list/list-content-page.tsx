import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import { ListContentRoute } from '../../routes/routes';
import { ScraperMediaHelper } from '../../scanner/scraper-media-helper';
import { BottomBar } from '../../ui/bottom-bar';
import { GradientButton } from '../../ui/gradient-button';
import { Page } from '../../ui/page';
import type { CollectionPicker } from '../collections/collection-picker';
import { LibraryStore } from '../library-store';
import { type ListContentServices, ListContentState } from './list-content-state';
import { ListHeader } from './list-header';
import { MediaGrid } from './media-grid';
import { NoMedia } from './no-media';

interface ListContentProps {
  state: ListContentState;
  /** The main page lays its bar over the tab. */
  isUnderBar?: boolean;
}

/** A page of its own, and the second tab of the main page. */
export const ListContentView = observer(({ state, isUnderBar = false }: ListContentProps) => {
  const { displayed, picker } = state;
  return (
    <Page header={<ListHeader state={state} />}>
      {displayed.length > 0 && !state.person?.isLoading ? (
        <MediaGrid
          arrangement={state.arrangement}
          media={displayed}
          picker={picker}
          isUnderBar={isUnderBar || picker !== null}
        />
      ) : (
        <NoMedia state={state} />
      )}
      {picker && picker.selected.size > 0 && <PickerBar {...{ picker, state }} />}
    </Page>
  );
});

const PickerBar = observer(
  ({ picker, state }: { picker: CollectionPicker; state: ListContentState }) => (
    <BottomBar isOver>
      <span>已选择{picker.selected.size}项</span>
      <GradientButton
        onClick={() => inBackground(picker.add(state.displayed))}
        borderRadius={20}
        padding="9px 20px"
      >
        添加到合集
      </GradientButton>
    </BottomBar>
  ),
);

export function listContentServices(): ListContentServices {
  return {
    library: locator.get(LibraryStore),
    titlesOf: (type, connection) => {
      const repository = locator.get(DatabaseRepository);
      return connection
        ? repository.getScraperMediaByScraperTypeAndConnectionId(type, connection)
        : repository.getScraperMediaByScraperType(type);
    },
    events: locator.get(AppEventBus),
    api: locator.get(VelmoraApiService),
    rescanUnknownMedia: () => locator.get(ScraperMediaHelper).rescanUnknownMedia(),
  };
}

export const ListContentPage = definePage(ListContentRoute, {
  createState: ({ args, scope, close }) =>
    new ListContentState(listContentServices(), args, scope, () => close()),
  view: ListContentView,
});
