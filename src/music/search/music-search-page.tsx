/*
 * Shows a search field above a list of songs, which are either the results or the first songs of
 * the library. Typing changes only the text; the button, the field's own search and clearing it
 * run the search, which sets the query and its results together. The view takes its caption, empty
 * note and playlist name from the query, so they describe the songs on show and not what is being
 * typed. When the library's list is replaced, the last query runs again.
 */
import { makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicSearchRoute } from '../../routes/routes';
import { EmptyNote } from '../../ui/empty-note';
import { SearchField } from '../../ui/forms/search-field';
import { SearchHeader } from '../../ui/forms/search-header';
import { LongList } from '../../ui/lists/long-list';
import { Page } from '../../ui/page';
import { playMusicAndOpenNowPlaying } from '../music-playback-helper';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { MoreButton, MusicTrackItemWidget } from '../songs/music-track-item-widget';
import { openSongMenu, type SongMenuServices } from '../songs/song-menu';
import { artistAndAlbum } from '../songs/song-texts';
import styles from './music-search-page.module.css';
import { searchedTexts, searchSongs } from './song-search';

const RECOMMENDED = 30;
const ROW_HEIGHT = 70;

/** Searches the songs of the library; before that it shows the newest. */
class MusicSearch {
  /**
   * What stands in the field, untrimmed; it has no effect on the list until a search is run.
   */
  text = '';
  /**
   * The text that the results belong to. Empty means that no search is on show.
   */
  query = '';
  found: readonly ScraperMusicEntity[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly store: MusicStore,
    readonly menu: SongMenuServices,
    scope: Scope,
  ) {
    makeObservable(this, { text: observable, query: observable, found: observableRef });
    this.#latest = new Latest(scope);
    inBackground(store.load());
    // Corrected and deleted songs show in the results, too.
    scope.add(
      reaction(
        () => store.songs,
        (songs) => {
          // The new list gets its own texts, as a search pairs songs and texts by their index. The
          // query is repeated rather than the text, so a half-typed word does not start a search.
          inBackground(searchedTexts.prepare(songs));
          if (this.query) inBackground(this.#find(this.query));
        },
      ),
    );
    // The reaction runs only when the list changes; the one that is there at the start is prepared
    // here.
    inBackground(searchedTexts.prepare(store.songs));
  }

  get shown(): readonly ScraperMusicEntity[] {
    // A library of 12 songs gives all 12, one of 500 the first 30, in the store's own order.
    return this.query ? this.found : this.store.songs.slice(0, RECOMMENDED);
  }

  async search(): Promise<void> {
    await this.#find(this.text.trim());
  }

  /**
   * An empty text finds nothing and sets an empty query, which brings back the first songs of the
   * library.
   */
  clear(): void {
    this.text = '';
    inBackground(this.search());
  }

  /**
   * Until the search has finished, the old query and its results stay on show together. Both
   * change in one action, so the caption never counts the songs of another query.
   */
  async #find(query: string): Promise<void> {
    await this.#latest.run(async (step) => {
      const found = await step(searchSongs(this.store.songs, query));
      runInAction(() => {
        this.query = query;
        this.found = found;
      });
    });
  }
}

const MusicSearchView = observer(({ state }: { state: MusicSearch }) => {
  const field = useRef<HTMLInputElement>(null);
  const { query, found } = state;
  return (
    <Page
      header={
        <SearchHeader action="搜索" isMain onAction={() => inBackground(state.search())}>
          <SearchField
            field={field}
            value={state.text}
            hintText="搜索歌曲、歌手或专辑"
            onChange={(text) => {
              state.text = text;
            }}
            onClear={() => state.clear()}
            onSearch={() => inBackground(state.search())}
          />
        </SearchHeader>
      }
    >
      <h2 className={styles.caption}>{query ? `搜索结果 · ${found.length}首` : '最近入库'}</h2>
      <Songs state={state} />
    </Page>
  );
});

const Songs = observer(({ state }: { state: MusicSearch }) => {
  // The list is read once for each drawing: the rows and the tap share it, so a row's index fits
  // the tracks that are handed to the player.
  const { shown, query, menu } = state;
  if (shown.length === 0) {
    return <EmptyNote>{query ? '未找到相关歌曲' : '暂无推荐歌曲'}</EmptyNote>;
  }
  // The name goes to the player along with the tracks.
  const playlistName = query ? '搜索结果' : '搜索推荐';
  return (
    <div className={styles.list}>
      <LongList
        items={shown}
        itemSize={ROW_HEIGHT}
        arrangement={query}
        draw={(song, startIndex) => (
          <MusicTrackItemWidget
            track={song}
            subtitle={artistAndAlbum(song)}
            onTap={() => playMusicAndOpenNowPlaying({ tracks: shown, startIndex, playlistName })}
            insets="0 16px"
            hasLine={startIndex > 0}
            trailing={
              <MoreButton onTap={(button) => inBackground(openSongMenu(button, song, menu))} />
            }
          />
        )}
      />
    </div>
  );
});

export const MusicSearchPage = definePage(MusicSearchRoute, {
  createState: ({ scope }) =>
    new MusicSearch(
      locator.get(MusicStore),
      { favorites: locator.get(MusicFavorites), repository: locator.get(DatabaseRepository) },
      scope,
    ),
  view: MusicSearchView,
});
