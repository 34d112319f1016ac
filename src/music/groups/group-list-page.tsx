/*
 * Shows all albums or all artists of the library as a grid that the user can sort. What differs
 * between the two lies in a GroupKind, so that one state class and one view serve both pages.
 * Loading reads the stored order and the songs, then groups them; later changes of the store's
 * songs group them anew. Sorting is kept apart from grouping: a newly chosen order only sorts the
 * groups that are already there.
 */
import { makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactElement, useMemo } from 'react';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage, type PageContext } from '../../app/page';
import type { Preference } from '../../app/preference';
import { albumListOrder, artistListOrder } from '../../app/preferences';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicAlbumListRoute, MusicArtistListRoute } from '../../routes/music-routes';
import { SearchRoute } from '../../routes/routes';
import { CardGrid } from '../../ui/cards/card-grid';
import { coverCell } from '../../ui/cards/grid-layout';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderButton } from '../../ui/header-button';
import { OrderButton } from '../../ui/lists/order-button';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { MusicStore } from '../songs/music-store';
import {
  libraryAlbums,
  libraryArtists,
  type MusicAlbumGroup,
  type MusicArtistGroup,
} from '../songs/song-groups';
import { AlbumCard, ArtistCard } from './group-cards';
import { groupOrders } from './group-orders';

/** In what the lists of albums and of artists differ. */
interface GroupKind<Group> {
  readonly title: string;
  readonly emptyText: string;
  /**
   * The key is what the preference stores and what the order button hands back, so renaming one
   * also affects orders that users have already saved.
   */
  readonly orders: readonly {
    readonly key: string;
    readonly label: string;
    compare(one: Group, other: Group): number;
  }[];
  readonly order: Preference<string>;
  groupsOf(songs: readonly ScraperMusicEntity[]): Promise<readonly Group[]>;
  card(group: Group): ReactElement;
}

const albums: GroupKind<MusicAlbumGroup> = {
  title: '专辑',
  emptyText: '暂无专辑',
  orders: groupOrders('album', '专辑', ({ album }: MusicAlbumGroup) => album),
  order: albumListOrder as Preference<string>,
  groupsOf: libraryAlbums.get,
  // Title and artist together make the key, as two artists may each have an album of the same
  // title: "Hits\nA" and "Hits\nB" stay apart.
  card: (group) => (
    <AlbumCard key={`${group.album}\n${group.artist}`} group={group} shape="cover" />
  ),
};

const artists: GroupKind<MusicArtistGroup> = {
  title: '艺术家',
  emptyText: '暂无艺术家',
  orders: groupOrders('artist', '歌手', ({ artist }: MusicArtistGroup) => artist),
  order: artistListOrder as Preference<string>,
  groupsOf: libraryArtists.get,
  card: (group) => <ArtistCard key={group.artist} group={group} shape="cover" />,
};

class GroupList<Group> {
  groups: readonly Group[] | null = null;
  /**
   * Stands until load has read the preference, and must itself be a key of the kind's orders.
   */
  sortKey = 'added_desc';
  readonly #latest: Latest;

  constructor(
    readonly kind: GroupKind<Group>,
    private readonly store: MusicStore,
    scope: Scope,
  ) {
    // The getter shown is not a computed value: it sorts at every read, which is why the view
    // keeps its result in a memo.
    makeObservable(this, { groups: observableRef, sortKey: observable });
    this.#latest = new Latest(scope);
    // An artist who was deleted on his own page is gone here, too.
    scope.add(
      reaction(
        () => store.songs,
        () => inBackground(this.#group()),
      ),
    );
  }

  get shown(): readonly Group[] | null {
    // Relies on sortKey being one of the kind's keys; without a match the destructuring throws,
    // even while there are no groups yet.
    const { compare } = this.kind.orders.find(({ key }) => key === this.sortKey)!;
    // Sorts a copy, so the array that groupsOf answered keeps its order. The sort is stable:
    // groups that compare equal stay in that order.
    return this.groups?.toSorted(compare) ?? null;
  }

  async choose(key: string): Promise<void> {
    // Set before the preference is written, so the grid is sorted at once and does not wait for
    // the storage.
    this.sortKey = key;
    await this.kind.order.set(key);
  }

  async load(): Promise<void> {
    // The store has to be loaded before the grouping below, which reads its songs.
    const [sortKey] = await Promise.all([this.kind.order.get(), this.store.load()]);
    runInAction(() => {
      this.sortKey = sortKey;
    });
    // Needed although the reaction groups as well: if the store was loaded before this page
    // opened, its songs do not change and the reaction stays silent.
    await this.#group();
  }

  async #group(): Promise<void> {
    await this.#latest.run(async (step) => {
      // The songs are read when the run starts; if they change during the wait, the reaction
      // starts another run on the same Latest.
      const groups = await step(this.kind.groupsOf(this.store.songs));
      runInAction(() => {
        this.groups = groups;
      });
    });
  }
}

/**
 * Fixes the kind and returns the createState function that definePage calls with the context of
 * each page opened.
 */
const openList =
  <Group,>(kind: GroupKind<Group>) =>
  ({ scope, drawWhen }: PageContext) => {
    const state = new GroupList(kind, locator.get(MusicStore), scope);
    drawWhen(state.load());
    return state;
  };

const GroupListView = observer(({ state }: { state: GroupList<unknown> }) => {
  // Reading groups and sortKey here is what makes the observer follow them. When the memo skips
  // its function, the getter is not run and would track nothing.
  const { kind, groups, sortKey } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: sorted anew only when one of them changes
  const shown = useMemo(() => state.shown, [groups, sortKey]);
  return (
    <Page
      title={kind.title}
      actions={
        <>
          <HeaderButton
            label="搜索"
            icon="ic_search"
            onTap={() => void appRouter.push(SearchRoute())}
          />
          <OrderButton
            orders={kind.orders}
            current={sortKey}
            onChoose={(key) => inBackground(state.choose(key))}
          />
        </>
      }
    >
      {shown?.length ? (
        <CardGrid
          arrangement={sortKey}
          items={shown}
          card={kind.card}
          cell={coverCell}
          isUnderBar={false}
        />
      ) : (
        <EmptyNote>{shown ? kind.emptyText : <Spinner />}</EmptyNote>
      )}
    </Page>
  );
});

export const MusicAlbumListPage = definePage(MusicAlbumListRoute, {
  createState: openList(albums),
  view: GroupListView,
});

export const MusicArtistListPage = definePage(MusicArtistListRoute, {
  createState: openList(artists),
  view: GroupListView,
});
