/*
 * Draws the home page of a media server, with one tab for its libraries, unfinished items and
 * latest additions, and one for favourites. The page state pairs a ServerHomeState with a showTab
 * function that remembers the open tab. Body decides between failure, spinner and tabs, so the
 * sections below it can count on a loaded home. Favourites are fetched when their tab is opened
 * and again when the page is uncovered while that tab is showing.
 */
import { when } from 'mobx';
import { observer } from 'mobx-react-lite';
import VideoLibrary from '~icons/ic/outline-video-library';
import Heart from '~icons/ic/round-favorite-border';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { libraryName, libraryRoute } from '../../media-servers/server-libraries';
import {
  EmbyHistoryRoute,
  EmbySearchRoute,
  EmbyShowRoute,
  type ServiceType,
} from '../../routes/routes';
import { Card } from '../../ui/cards/card';
import { SectionRow } from '../../ui/cards/section-row';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderButton } from '../../ui/header-button';
import { Page } from '../../ui/page';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { RetryNote } from '../../ui/retry-note';
import { Spinner } from '../../ui/spinner';
import { Tabs } from '../../ui/tabs';
import { ItemCard, openItem, type ServerCards, toListedItem } from '../server-cards';
import { watchedShare } from '../server-items';
import { serverPageServices } from '../server-page-services';
import styles from './emby-show-page.module.css';
import { ServerHomeState } from './server-home-state';

const icons: Record<ServiceType, string> = {
  emby: 'icon_emby',
  jellyfin: 'ic_jellyfin',
  flybull: 'ic_feiniu',
};
const names: Record<ServiceType, string> = {
  emby: 'Emby',
  jellyfin: 'Jellyfin',
  flybull: '飞牛影视服务器',
};
/**
 * The position of the favourites tab in the list that Body hands to Tabs; reordering the tabs
 * means changing this too.
 */
const FAVORITES = 1;

interface HomePage {
  readonly home: ServerHomeState;
  showTab(index: number): void;
}

const EmbyShowView = observer(({ state: { home, showTab } }: { state: HomePage }) => {
  const { args, close } = home.context;
  const { serviceType } = args;
  return (
    <Page
      onBack={() => close()}
      title={
        <span className={styles.title}>
          <AssetPicture name={`assets/images/${icons[serviceType]}.png`} size={24} />
          <span>{home.connection?.name ?? names[serviceType]}</span>
        </span>
      }
      actions={
        <HeaderButton
          label="搜索"
          icon="ic_search"
          onTap={() => void appRouter.push(EmbySearchRoute(args))}
        />
      }
    >
      <Body page={{ home, showTab }} />
    </Page>
  );
});

const Body = observer(({ page: { home, showTab } }: { page: HomePage }) => {
  // Checked before isLoading, so a failure is shown whatever the loading flag says.
  if (home.failure) return <RetryNote text={home.failure} onRetry={() => void home.load()} />;
  if (home.isLoading) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  return (
    <Tabs
      onChange={showTab}
      tabs={[
        ['首页', () => <Overview home={home} />],
        ['收藏', () => <Favorites home={home} />],
      ]}
    />
  );
});

interface TabProps {
  home: ServerHomeState;
}

/**
 * Asserts that a connection is there, so call it only from within the tabs, which Body draws once
 * loading has ended without a failure.
 */
function cardsOf({ connection, services }: ServerHomeState): ServerCards {
  return { connection: connection!, servers: services.servers };
}

const Overview = observer(({ home }: TabProps) => {
  const { myMedia } = home;
  // The libraries decide for the whole tab: without them, unfinished items are not shown either.
  if (myMedia.length === 0) {
    return <EmptyNote icon={<VideoLibrary />}>该服务器暂无影视库</EmptyNote>;
  }
  return (
    <div className={styles.sections}>
      <Libraries home={home} />
      <ContinueWatching home={home} />
      <Latest home={home} />
    </div>
  );
});

const Libraries = observer(({ home }: TabProps) => {
  const { connection, servers } = cardsOf(home);
  return (
    <SectionRow title="我的媒体" height={171}>
      {home.myMedia.map((library) => (
        <Card
          key={library.Id}
          shape="wide"
          picture={servers.itemImage(connection, library.Id, library.ImageTags?.Primary)}
          title={libraryName(library)}
          onTap={() => void appRouter.push(libraryRoute(library, home.context.args))}
        />
      ))}
    </SectionRow>
  );
});

const ContinueWatching = observer(({ home }: TabProps) => {
  const { connection, servers } = cardsOf(home);
  // Leaves out the whole section, heading included, rather than showing an empty row.
  if (home.continueWatching.length === 0) return null;
  const openAll = () => void appRouter.push(EmbyHistoryRoute({ connection }));
  // The share feeds both the text and the bar: 0.25 reads as 25% and scales the bar to a quarter
  // of its width, its height unchanged. The text is rounded, so 0.456 reads as 46%.
  return (
    <SectionRow title="继续观看" all={{ text: '全部', open: openAll }} height={187}>
      {home.continueWatching.map((item) => (
        <Card
          key={item.Id}
          shape="wide"
          picture={servers.itemImage(connection, item.Id, item.ImageTags?.Primary)}
          title={item.Name}
          subtitle={`第${item.IndexNumber ?? 1}集 已看${(watchedShare(item) * 100).toFixed(0)}%`}
          onTap={() => openItem(connection, item.Id)}
        >
          <i className={styles.watched} style={{ scale: `${watchedShare(item)} 1` }} />
        </Card>
      ))}
    </SectionRow>
  );
});

const Latest = observer(({ home }: TabProps) =>
  home.myMedia.map((library, index) => {
    // Rows are matched to libraries by position: latest[2] belongs to myMedia[2], so both lists
    // must keep the same order. A missing row counts as empty and draws nothing.
    const items = home.latest[index] ?? [];
    if (items.length === 0) return null;
    const title = `最新${library.Name ?? '未知'}`;
    // The route gets the same title, so the full list is opened under the heading that was tapped.
    const all = libraryRoute(library, home.context.args, title);
    return (
      <SectionRow
        key={library.Id}
        title={title}
        all={{ text: '全部', open: () => void appRouter.push(all) }}
        height={232}
      >
        {items.map((item) => (
          <ItemCard key={item.Id} item={toListedItem(item)} {...cardsOf(home)} />
        ))}
      </SectionRow>
    );
  }),
);

const Favorites = observer(({ home }: TabProps) => {
  const { items, isLoading, failure } = home.favorites;
  const retry = () => inBackground(home.favorites.load(home.connection!));
  // Stands before the spinner and the empty note, so that a failed load is not taken for a server
  // without favourites.
  if (failure) return <RetryNote text={`加载收藏失败: ${failure}`} onRetry={retry} />;
  if (isLoading) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  if (items.length === 0) return <EmptyNote icon={<Heart />}>暂无收藏内容</EmptyNote>;
  const sections = [
    ['收藏的电影', 'Movie'],
    ['收藏的剧集', 'Series'],
  ] as const;
  return (
    <div className={styles.sections}>
      {sections.map(([title, type]) => {
        // Splits the one list of favourites by type, keeping its order within each section. A type
        // with none gets no heading.
        const found = items.filter((item) => item.Type === type);
        if (found.length === 0) return null;
        return (
          <SectionRow key={type} title={title} height={232}>
            {found.map((item) => (
              <ItemCard key={item.Id} item={toListedItem(item)} {...cardsOf(home)} />
            ))}
          </SectionRow>
        );
      })}
    </div>
  );
});

export const EmbyShowPage = definePage(EmbyShowRoute, {
  // Called without an effect, the MobX when gives a promise that resolves as soon as home is no
  // longer loading; drawWhen receives that promise.
  createState(context): HomePage {
    const home = new ServerHomeState(serverPageServices(), context);
    // What was seen last.
    context.drawWhen(when(() => !home.isLoading));
    // A plain variable is enough, as nothing is drawn from it; refresh reads it when called. It
    // starts at the overview, the first tab.
    let shownTab = 0;
    /** Marks may have changed on the way, here or on another phone. */
    const refresh = () => {
      const { connection, favorites } = home;
      // Does nothing on the overview tab or while the connection is still unknown, so refresh may
      // be called at any time.
      if (shownTab === FAVORITES && connection) inBackground(favorites.load(connection));
    };
    context.onUncovered(refresh);
    return {
      home,
      showTab(index) {
        // Has to be set before refresh, which reads it; the other way round, opening the
        // favourites would load nothing.
        shownTab = index;
        refresh();
      },
    };
  },
  view: EmbyShowView,
});
