import { computed, makeObservable, observable, observableRef, runInAction } from 'mobx';
import { groupBy } from '../../base/group-by';
import { Latest, type Step } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { EmbyItem } from '../../media-servers/emby-item';
import type { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';

type Servers = Pick<EmbyRepositoryImpl, 'getSeasons' | 'getEpisodes' | 'getMedia'>;

/** A server is asked for so many episodes at once: some seasons have a thousand. */
const AT_ONCE = 4;

/** The seasons of a series, and the episodes of the chosen one. */
export class ServerSeasons {
  /** By their numbers, ascending; several items are versions of one season. */
  seasons: ReadonlyMap<number, readonly EmbyItem[]> = new Map();
  chosenSeason: number | null = null;
  chosenVersion = 0;
  episodes: readonly EmbyItem[] = [];
  chosenEpisode = 0;
  isLoading = false;
  /** Why the episodes could not be had. */
  failure: string | null = null;
  /** The chosen file of an episode, by the episode's id. */
  readonly chosenSources = observable.map<string, number>();
  readonly #loading: Latest;

  constructor(
    private readonly servers: Servers,
    private readonly connection: EmbyConnectionEntity,
    private readonly seriesId: string,
    scope: Scope,
  ) {
    makeObservable(this, {
      seasons: observableRef,
      chosenSeason: observable,
      chosenVersion: observable,
      episodes: observableRef,
      chosenEpisode: observable,
      isLoading: observable,
      failure: observable,
      version: computed,
    });
    this.#loading = new Latest(scope);
  }

  get version(): EmbyItem | null {
    return this.seasons.get(this.chosenSeason ?? -1)?.[this.chosenVersion] ?? null;
  }

  /** Also reads what is shown once more. */
  async load(): Promise<void> {
    this.isLoading = this.episodes.length === 0;
    await this.#run(async (step) => {
      const found = await step(this.servers.getSeasons(this.connection, this.seriesId));
      runInAction(() => {
        this.seasons = groupSeasons(found);
        if (!this.version) {
          // Specials come first, but nobody begins with them.
          const numbers = [...this.seasons.keys()];
          this.chosenSeason = numbers.find((number) => number > 0) ?? numbers[0] ?? null;
          this.chosenVersion = 0;
        }
      });
      await this.#loadEpisodes(step);
    });
  }

  /** Answers whether its episodes are there; a newer choice leaves nobody to tell. */
  async choose(season: number, version = 0): Promise<boolean> {
    const isKnown = this.seasons.get(season)?.[version];
    if (!isKnown) return false;
    this.chosenSeason = season;
    this.chosenVersion = version;
    this.chosenEpisode = 0;
    this.episodes = [];
    this.chosenSources.clear();
    this.isLoading = true;
    return this.#run((step) => this.#loadEpisodes(step));
  }

  readonly chooseEpisode = (index: number): void => {
    this.chosenEpisode = index;
  };

  async #run(task: (step: Step) => Promise<void>): Promise<boolean> {
    this.failure = null;
    try {
      return await this.#loading.run(task);
    } catch (error) {
      console.warn(`Error loading episodes: ${errorText(error)}`);
      runInAction(() => {
        this.isLoading = false;
        this.failure = this.episodes.length === 0 ? errorText(error) : null;
      });
      return false;
    }
  }

  async #loadEpisodes(step: Step): Promise<void> {
    const { version } = this;
    const found = version
      ? await step(this.servers.getEpisodes(this.connection, version.Id ?? '', this.seriesId))
      : [];
    const episodes = withKnownFiles(found, this.episodes);
    runInAction(() => {
      this.episodes = episodes;
      this.isLoading = false;
    });
    // Nobody waits for these; the next choice ends them.
    void this.#loadDetails(episodes, step).catch(() => {});
  }

  /** Only an episode's own answer tells of its files. */
  async #loadDetails(episodes: readonly EmbyItem[], step: Step): Promise<void> {
    const unknown = episodes.filter(({ Id, MediaSources }) => Id && !MediaSources);
    for (let start = 0; start < unknown.length; start += AT_ONCE) {
      const some = unknown.slice(start, start + AT_ONCE);
      const answers = await step(
        Promise.allSettled(some.map(({ Id }) => this.servers.getMedia(this.connection, Id!))),
      );
      const details = new Map(
        answers.flatMap((one) => (one.status === 'fulfilled' ? [[one.value.Id, one.value]] : [])),
      );
      this.episodes = this.episodes.map((episode) => details.get(episode.Id) ?? episode);
    }
  }
}

/** A season is read again after each playback; its files are still the same. */
function withKnownFiles(found: readonly EmbyItem[], before: readonly EmbyItem[]): EmbyItem[] {
  const known = new Map(before.map((episode) => [episode.Id, episode]));
  return found.map((episode) => {
    const { MediaSources = null, Chapters = null } = known.get(episode.Id) ?? {};
    return MediaSources ? { ...episode, MediaSources, Chapters } : episode;
  });
}

/** A season without a number counts as the first. Servers also list what they use for previews. */
function groupSeasons(found: readonly EmbyItem[]): Map<number, EmbyItem[]> {
  const seasons = found.filter(({ Name }) => !Name?.toLowerCase().includes('trickplay'));
  const groups = groupBy(seasons, ({ IndexNumber }) => IndexNumber ?? 1);
  const pathOf = ({ Path }: EmbyItem) => Path ?? '';
  return new Map(
    [...groups]
      .sort(([one], [other]) => one - other)
      .map(([number, versions]) => [
        number,
        versions.toSorted((one, other) => (pathOf(one) < pathOf(other) ? -1 : 1)),
      ]),
  );
}
