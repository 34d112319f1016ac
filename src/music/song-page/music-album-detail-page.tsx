/*
 * Shows the songs of one album with a heart for all of them and a choice of order. The songs are
 * not stored: each read takes them from the store anew, by the opener's tracks or by album and
 * artist name, and sorts them by the chosen key. Title, subtitle, cover and heart all build on the
 * same arguments and songs, so a corrected or deleted song changes them together.
 */
import { makeObservable, observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicAlbumDetailRoute } from '../../routes/music-routes';
import { ChoiceMenu } from '../../ui/dialogs/choice-menu';
import { showMenu } from '../../ui/dialogs/show-menu';
import { AllFavorites } from '../songs/all-favorites';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { MusicAlbumGroup } from '../songs/song-groups';
import { openHeartMenu } from '../songs/song-heart-menu';
import { albumOrders } from './page-orders';
import { artistsOf, SongPage } from './song-page';

type AlbumArgs = Parameters<typeof MusicAlbumDetailRoute>[0];

/** An album is the songs that its opener names, or that bear its name. */
class Album {
  /**
   * The type comes from the album orders themselves, so each key it allows has a comparison.
   */
  sortKey: (typeof albumOrders)[number]['key'] = 'added_asc';
  readonly heart: AllFavorites;

  constructor(
    private readonly args: AlbumArgs,
    private readonly store: MusicStore,
    readonly favorites: MusicFavorites,
  ) {
    makeObservable(this, { sortKey: observable });
    // The heart gets a function and not a list, so that it can ask for the songs as they are at
    // that moment.
    this.heart = new AllFavorites(favorites, () => this.songs, {
      liked: '已收藏整张专辑',
      unliked: '已取消收藏整张专辑',
      failedToLike: '收藏失败',
      failedToUnlike: '取消收藏失败',
    });
    inBackground(store.load());
  }

  get title(): string {
    return this.args.album.trim() || '未知专辑';
  }

  /** Songs that left the library, or were corrected, do so here, too. */
  get songs(): ScraperMusicEntity[] {
    const { tracks } = this.args;
    // The opener's tracks serve only for their paths; what is shown are the store's songs. A path
    // that the store no longer knows gives an empty array, which flatMap drops.
    const songs = tracks
      ? tracks.flatMap(({ path }) => this.store.find(path) ?? [])
      : this.store.songs.filter(this.#isOfAlbum);
    // Sorts in place, which is allowed because flatMap and filter have both made a new array.
    // Sorting the store's own list would reorder it for everyone.
    return songs.sort(albumOrders.find(({ key }) => key === this.sortKey)!.compare);
  }

  get subtitle(): string {
    // A blank artist counts as none, and the names are then gathered from the songs.
    return this.args.artist?.trim() || artistsOf(this.songs);
  }

  /**
   * Spaces at the ends are ignored, but capitals count: " Blue " finds "Blue" and not "blue".
   * Without an artist, songs by anyone fit, so two albums of the same name are shown as one.
   */
  readonly #isOfAlbum = ({ album, artist }: ScraperMusicEntity): boolean => {
    const wanted = this.args.artist?.trim();
    return album?.trim() === this.args.album.trim() && (!wanted || artist?.trim() === wanted);
  };

  async chooseOrder(button: HTMLElement): Promise<void> {
    const key = await showMenu<Album['sortKey']>(button, 'below', (close) => (
      <ChoiceMenu choices={albumOrders} current={this.sortKey} rowHeight={40} close={close} />
    ));
    // Closing the menu without a choice keeps the order.
    if (key) this.sortKey = key;
  }
}

const AlbumView = observer(({ state }: { state: Album }) => {
  // Read once here, because each read filters and sorts again; the cover and the list then use the
  // same array.
  const { songs, heart } = state;
  return (
    <SongPage
      title={state.title}
      subtitle={state.subtitle}
      image={MusicAlbumGroup.coverSource({ album: '', artist: '', tracks: songs })}
      songs={songs}
      emptyText="专辑暂无歌曲"
      heart={{
        isOn: heart.isOn,
        isBusy: heart.isBusy,
        toggle: () => inBackground(heart.toggle()),
      }}
      openMenu={(button) => inBackground(state.chooseOrder(button))}
      openSongMenu={(button, song) => inBackground(openHeartMenu(button, song, state.favorites))}
    />
  );
});

export const MusicAlbumDetailPage = definePage(MusicAlbumDetailRoute, {
  createState: ({ args }) => new Album(args, locator.get(MusicStore), locator.get(MusicFavorites)),
  view: AlbumView,
  isDarkAtTop: () => true,
});
