/*
 * Shows how many songs the library holds, how many of them were played and which sources they come
 * from, and lets the user empty it. The figures are worked out again whenever the store replaces
 * its list of songs, so clearing only has to bring the store up to date. Counting is left to a
 * function without state, apart from the class that fetches.
 */
import { makeObservable, observableRef, reaction, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { AppEventBus, ScraperMediaUpdatedEvent } from '../../app/events';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { checkTaken } from '../../backend/envelope';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { DatabaseRepository } from '../../database/database-repository';
import { ALL_FILES, RemovedFiles } from '../../database/library/removed-files';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicLibraryRoute } from '../../routes/music-routes';
import { MusicDataShowRoute } from '../../routes/routes';
import { type FilledSource, filledSources } from '../../sources/accounts/filled-sources';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { type Figures, FiguresPage, latestText } from '../../ui/figures/figures-page';
import { MusicStore } from '../songs/music-store';

type Songs = readonly ScraperMusicEntity[];

/** The figures of the music library. */
class MusicData {
  /**
   * Null until a load has got through; afterwards replaced as a whole, which is why a reference is
   * all that is observed.
   */
  figures: Figures | null = null;
  sources: readonly FilledSource[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly store: MusicStore,
    private readonly repository: DatabaseRepository,
    private readonly api: Pick<VelmoraApiService, 'deleteScraperMusicResults'>,
    private readonly events: AppEventBus,
    scope: Scope,
  ) {
    makeObservable(this, { figures: observableRef, sources: observableRef });
    this.#latest = new Latest(scope);
    // The list of a source deletes songs, too.
    const load = () => inBackground(this.#load());
    // The store replaces its list as a whole, so a new reference is enough to notice a change. The
    // immediate first run matters even with an empty store, since #load is what asks the store to
    // load.
    scope.add(reaction(() => store.songs, load, { fireImmediately: true }));
  }

  async #load(): Promise<void> {
    await this.#latest.run(async (step) => {
      // The two reads may fail independently, hence allSettled. The sources wait for the store,
      // because #holds searches its songs and would find none before they are loaded.
      const [played, sources] = await step(
        Promise.allSettled([
          this.repository.getAllMusicHistory(),
          this.store.load().then(() => filledSources(this.repository, this.#holds)),
        ]),
      );
      for (const answer of [played, sources]) {
        if (answer.status === 'rejected') {
          console.error(`Error loading music data: ${errorText(answer.reason)}`);
        }
      }
      // If the history cannot be read, no song counts as played: the totals stay right and only
      // the used counts fall to 0.
      const paths = played.status === 'fulfilled' ? played.value.map((row) => row.mediaPath) : [];
      runInAction(() => {
        this.figures = figuresOf(this.store.songs, new Set(paths));
        // After a failure the sources of the previous load stay on the page.
        if (sources.status === 'fulfilled') this.sources = sources.value;
      });
    });
  }

  /** Empties the library at the backend, then here. */
  async clear(): Promise<void> {
    await tellOutcome(
      () =>
        RemovedFiles.remove('music', [ALL_FILES], { withContents: true }, async () => {
          const what = { operateType: 'allMusicDelete', deviceType: 'phone' };
          const { data } = await this.api.deleteScraperMusicResults(what, []);
          checkTaken(data);
          // Comes after the backend's answer has been checked, so an error thrown up to there
          // leaves the local songs in place.
          await this.repository.deleteAllScraperMusic();
          return true;
        }),
      { done: '清空成功', failed: '清空失败' },
    );
    // The store hears this event as well but only gathers a request from it; the direct reload
    // lets clear() wait for the new list.
    this.events.fire(new ScraperMediaUpdatedEvent('music'));
    await this.store.reload();
  }

  /**
   * A null connection matches any song of the type; otherwise both type and connection have to
   * agree. It is an arrow function because it is handed over without its object.
   */
  readonly #holds = async (type: string, connectionId: string | null): Promise<boolean> =>
    this.store.songs.some(
      (song) =>
        song.scraperType === type && (connectionId === null || song.connectionId === connectionId),
    );
}

/**
 * Counts songs, not plays: a song played ten times is used once, and history of songs no longer in
 * the library is ignored. With 5 songs and 2 of their paths played, the whole is 5 with 2 used.
 */
export function figuresOf(songs: Songs, played: ReadonlySet<string>): Figures {
  const count = (label: string, some: Songs) => ({
    label,
    count: some.length,
    used: some.filter(({ path }) => played.has(path)).length,
  });
  // Null, 0 and negative numbers all count as not identified. Both parts use this one test, so
  // their counts add up to the whole.
  const isKnown = ({ musicId }: ScraperMusicEntity) => musicId !== null && musicId >= 1;
  return {
    whole: count('歌曲总数', songs),
    parts: [
      count('已识别', songs.filter(isKnown)),
      count(
        '待完善',
        songs.filter((song) => !isKnown(song)),
      ),
    ],
    latest: `最近整理时间: ${latestText(songs.map(({ createdAt }) => createdAt))}`,
  };
}

function openSource({ name: title, type: scraperType, connectionId }: FilledSource): void {
  void appRouter.push(MusicLibraryRoute({ title, scraperType, connectionId }));
}

/**
 * The library is emptied only from the dialog's callback, never by opening the dialog.
 */
function askToClear(state: MusicData): void {
  showCommonDialog(
    '确定要清空所有本地音乐库数据吗？此操作不可恢复。',
    () => inBackground(state.clear()),
    '清空音乐库',
  );
}

/**
 * The observer draws the page again when figures or sources are replaced; until the first load
 * ends it passes null figures on.
 */
export const MusicDataShowPage = definePage(MusicDataShowRoute, {
  createState: ({ scope }) =>
    new MusicData(
      locator.get(MusicStore),
      locator.get(DatabaseRepository),
      locator.get(VelmoraApiService),
      locator.get(AppEventBus),
      scope,
    ),
  view: observer(({ state }: { state: MusicData }) => (
    <FiguresPage
      title="音乐数据"
      caption="音乐库"
      verb="播放"
      figures={state.figures}
      sources={state.sources}
      openSource={openSource}
      clear={{ label: '清空音乐库', run: () => askToClear(state) }}
      onBack={() => appRouter.pop()}
    />
  )),
});
