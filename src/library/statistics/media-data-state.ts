/*
 * Works out how many films and series the library holds, how many of them were played, and which
 * sources hold anything. The constructor starts a load, and clearing ends with another. A load
 * asks for history and sources together and publishes both in one action, so observers see no
 * half-updated page. Both observable fields are compared by reference and must be replaced, not
 * changed in place.
 */
import { makeObservable, observableRef, runInAction } from 'mobx';
import { ACCOUNT_LOG, ALL_VIDEOS } from '../../backend/database-mirror';
import { checkTaken } from '../../backend/envelope';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { mediaKey } from '../../database/library/title-key';
import { OwnRemovals } from '../../database/user/own-removals';
import type { ScraperMediaHelper } from '../../scanner/scraper-media-helper';
import { type FilledSource, filledSources } from '../../sources/accounts/filled-sources';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { type Figures, latestText } from '../../ui/figures/figures-page';
import type { LibraryStore } from '../library-store';

interface MediaDataServices {
  library: Pick<LibraryStore, 'media' | 'load'>;
  repository: DatabaseRepository;
  scanner: Pick<ScraperMediaHelper, 'deleteAllMedia'>;
  api: Pick<VelmoraApiService, 'deleteScraperResults'>;
}

type Rows = readonly ScraperMediaEntity[];

/** The figures of the video library. */
export class MediaDataState {
  figures: Figures | null = null;
  sources: readonly FilledSource[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly services: MediaDataServices,
    scope: Scope,
  ) {
    makeObservable(this, { figures: observableRef, sources: observableRef });
    this.#latest = new Latest(scope);
    inBackground(this.load());
  }

  async load(): Promise<void> {
    const { library, repository } = this.services;
    await this.#latest.run(async (step) => {
      // With allSettled one failure does not cost the other answer: the totals still appear when
      // the history cannot be read.
      const [played, sources] = await step(
        Promise.allSettled([this.#played(), filledSources(repository, this.#holds)]),
      );
      for (const answer of [played, sources]) {
        if (answer.status === 'rejected') {
          console.error(`Error loading media data: ${errorText(answer.reason)}`);
        }
      }
      runInAction(() => {
        // The library is read after the waiting, so the figures count the rows it holds now.
        // Without a history every `used` is 0.
        this.figures = figuresOf(
          library.media,
          played.status === 'fulfilled' ? played.value : new Set(),
        );
        // After a failure the sources of the previous load stay on the page.
        if (sources.status === 'fulfilled') this.sources = sources.value;
      });
    });
  }

  /** Empties the library at the backend, then here. */
  async clear(): Promise<void> {
    const { scanner, api, library } = this.services;
    // The order matters: the removal is recorded last, so an error from the call or from
    // checkTaken leaves no record of it.
    const askFirst = async () => {
      const what = { scraperType: '', appUserId: '', operateType: 'allDelete' };
      const { data } = await api.deleteScraperResults({ ...what, deviceType: 'phone' }, []);
      checkTaken(data);
      await OwnRemovals.add(ACCOUNT_LOG, [ALL_VIDEOS]);
    };
    await tellOutcome(() => scanner.deleteAllMedia({ isDeleteSyncTracker: true, askFirst }), {
      done: '清空成功',
      failed: '清空失败',
    });
    // Must come before load(), which counts `library.media` and would otherwise count the old rows
    // again.
    await library.load(true);
    await this.load();
  }

  /** The titles that were ever played. */
  async #played(): Promise<ReadonlySet<string>> {
    const history = await this.services.repository.getScraperMediaHistoryWithMedia();
    // Entries without a title or a mediaId add nothing, and the set merges repeats: three plays of
    // one film give one key.
    return new Set(history.flatMap(({ media }) => (media?.mediaId ? mediaKey(media) : [])));
  }

  /**
   * An arrow function, because filledSources gets it without its object. One row is enough to
   * prove that a source holds something, hence the limit of 1. Without a connectionId the type
   * alone is asked for.
   */
  readonly #holds = async (type: string, connectionId: string | null): Promise<boolean> => {
    const { repository } = this.services;
    const one = { limit: 1 };
    const rows = connectionId
      ? await repository.getScraperMediaByScraperTypeAndConnectionId(type, connectionId, one)
      : await repository.getScraperMediaByScraperType(type, one);
    return rows.length > 0;
  };
}

/**
 * Rows without a known type or a mediaId are left out of the counts, though `latest` looks at
 * every row. With a played film, an unplayed series and an 'unknown' row, the whole is 2 with 1
 * used, films are 1 with 1 used, and series 1 with 0 used.
 */
export function figuresOf(library: Rows, played: ReadonlySet<string>): Figures {
  const known = library.filter(
    ({ mediaType, mediaId }) => mediaType !== null && mediaType !== 'unknown' && mediaId !== null,
  );
  const count = (label: string, rows: Rows) => ({
    label,
    count: rows.length,
    used: rows.filter((row) => played.has(mediaKey(row))).length,
  });
  // A type other than these two would count in the whole but in neither part.
  const ofType = (type: string) => known.filter(({ mediaType }) => mediaType === type);
  return {
    whole: count('影片总数', known),
    parts: [count('电影总数', ofType('movie')), count('剧集总数', ofType('tv'))],
    latest: `最近刮削时间: ${latestText(library.map(({ createdAt }) => createdAt))}`,
  };
}
