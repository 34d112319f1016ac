/*
 * Draws the home tab from a HomeTabState and keeps no state of its own. Top picks the carousel or
 * a plain header by the layout; below it the sections follow in the order the state gives them,
 * with Cards filling a row according to its kind. The components are observers, so a change in the
 * fields they read while drawing redraws them. Taps go back to the state or to appRouter.
 */
import { observer } from 'mobx-react-lite';
import { appRouter } from '../../app/navigator';
import { CardLine } from '../../ui/cards/card-line';
import { SectionRow } from '../../ui/cards/section-row';
import { TopStrip } from '../../ui/top-strip';
import { Carousel } from './carousel';
import { GenreGrid } from './genre-grid';
import { HomeHeader } from './home-header';
import type { HomeRow } from './home-sections';
import styles from './home-tab.module.css';
import type { HomeTabState } from './home-tab-state';
import {
  HistoryCard,
  MediaCard,
  SeriesCard,
  ServerLibraryCard,
  UserCollectionCard,
} from './row-cards';

/**
 * The Record type makes the compiler demand a height as soon as HomeRow gains a kind. Genres have
 * no entry because GenreGrid is drawn without SectionRow.
 */
const heights: Record<HomeRow['kind'], number> = {
  media: 222,
  series: 222,
  history: 177,
  collections: 206,
  server: 161,
};

/** The library at a glance: carousel, sections in the user's order, genres. */
export const HomeTab = observer(({ state }: { state: HomeTabState }) => (
  <div className={styles.tab}>
    <TopStrip picture={state.top} />
    <Top state={state} />
    {state.layout !== 'scraping' &&
      state.sections.map((section) =>
        section.kind === 'genres' ? (
          <GenreGrid key={section.key} cells={section.cells} />
        ) : (
          <SectionRow
            key={section.key}
            title={section.title}
            icon={section.kind === 'server' ? 'assets/images/icon_emby.png' : undefined}
            all={{
              text: `全部 ${section.count}`,
              open: () => void appRouter.push(section.all),
            }}
            height={heights[section.kind]}
          >
            <Cards row={section} state={state} />
          </SectionRow>
        ),
      )}
  </div>
));

const Top = observer(({ state }: { state: HomeTabState }) => {
  const { layout, carousel, scan } = state;
  // Without slides there is no HomeHeader here, just an empty element. The tab also begins like
  // this, before a grouping has finished, if no scan runs and no server sections exist.
  if (layout === 'sections' && carousel.length === 0) return <div className={styles.noHeader} />;
  if (layout === 'sections') {
    return (
      <Carousel
        items={carousel}
        onOpen={state.open}
        header={<HomeHeader scan={scan} isOverPicture />}
      />
    );
  }
  // Reached for 'servers' and 'scraping', where the header stands without a picture behind it.
  return (
    <div className={styles.plainHeader}>
      <HomeHeader scan={scan} />
      {layout === 'scraping' && <p className={styles.scraping}>正在整理影视资源</p>}
    </div>
  );
});

const Cards = observer(({ row, state }: { row: HomeRow; state: HomeTabState }) => {
  const { library, mediaServers } = state.services;
  switch (row.kind) {
    case 'media':
      return row.items.map((media) => <MediaCard key={media.path} media={media} />);
    case 'history':
      // An entry whose media is null draws nothing, which also guarantees HistoryCard the title
      // that its props demand. A row can therefore show fewer cards than it has items.
      return row.items.map(
        ({ history, media }) =>
          media && (
            <HistoryCard
              key={media.path}
              entry={{ history, media }}
              onOpen={state.openHistoryEntry}
            />
          ),
      );
    case 'collections':
      // The collection's first title is looked up in the library to get a row for the poster. A
      // missing or empty mediaList gives null.
      return row.items.map((collection) => (
        <UserCollectionCard
          key={collection.collectionId}
          collection={collection}
          first={collection.mediaList?.[0] ? library.find(collection.mediaList[0]) : null}
        />
      ));
    case 'series':
      // The members come from the state's groups and not from the row. groupLibrary stores ids
      // from 1 upwards, so a collection without an id looks up 0, finds nothing and gets an empty
      // list.
      return (
        <CardLine
          items={row.items}
          shape="series"
          draw={(collection) => (
            <SeriesCard
              collection={collection}
              mediaList={state.groups.seriesMembers.get(collection.id ?? 0) ?? []}
            />
          )}
        />
      );
    case 'server':
      return row.items.map((item) => (
        <ServerLibraryCard
          key={item.Id}
          server={row.server}
          library={item}
          servers={mediaServers}
        />
      ));
  }
});
