import { computed, makeObservable, observable, observableRef } from 'mobx';
import type { Episode } from '../../backend/episodes';
import { whenIdle } from '../../base/give-way';
import { inBackground } from '../../base/in-background';
import { Latest, type Step } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { type TitleKey, titleKeyOf } from '../../database/library/title-key';
import { BEGINNING, type SeasonFiles, seasonOf } from '../../episodes/season-files';
import { seasonVersions } from './season-versions';
import { firstSeason, planSeasons, type Seasons, withSeenSeasons } from './seasons';

export interface SeriesServices {
  repository: Pick<DatabaseRepository, 'getScraperMediaByMediaId'>;
  seasonFiles: Pick<SeasonFiles, 'kept' | 'keptBeginning' | 'find' | 'keptSeasons'>;
}

/**
 * The seasons and versions of a series, and the episodes of the chosen one. These always belong to
 * `currentSeasonMedia`: whoever chooses another season loses them at once.
 */
export class SeriesEpisodes {
  seasons: Seasons = new Map();
  /** By its number: other seasons may be found later. */
  chosenSeason: number | null = null;
  /** Those that have a file. */
  availableEpisodes: readonly Episode[] = [];
  /** Whether anybody has looked for them yet. */
  isSearched = false;
  /** The source did not answer, and nothing was known of it. */
  isUnreachable = false;
  /** Paths of the versions that the user chose, by season. */
  chosenVersions: ReadonlyMap<number, string> = new Map();
  /** The file of the episode that was tapped, until the player tells of one. */
  pickedFile: string | null = null;

  #title: TitleKey | null = null;
  /** What was found of seasons that are not on show. */
  readonly #kept = new WeakMap<ScraperMediaEntity, readonly Episode[]>();
  readonly #opening: Latest;
  readonly #loading: Latest;
  readonly #refreshing: Latest;
  readonly #filling: Latest;

  constructor(
    private readonly services: SeriesServices,
    private readonly lastPlayed: () => HistoryWithMedia | null,
    scope: Scope,
  ) {
    makeObservable(this, {
      seasons: observableRef,
      chosenSeason: observable,
      availableEpisodes: observableRef,
      isSearched: observable,
      isUnreachable: observable,
      chosenVersions: observableRef,
      pickedFile: observable,
      currentSeasonMedia: computed,
      watchedIndex: computed,
      selectedEpisodeIndex: computed,
    });
    this.#opening = new Latest(scope);
    this.#loading = new Latest(scope);
    this.#refreshing = new Latest(scope);
    this.#filling = new Latest(scope);
  }

  /** The library row of the chosen season and version; null while there is no choice. */
  get currentSeasonMedia(): ScraperMediaEntity | null {
    return this.chosenSeason === null ? null : this.versionOf(this.chosenSeason);
  }

  versionOf(season: number): ScraperMediaEntity | null {
    const versions = this.seasons.get(season) ?? [];
    const chosen = this.chosenVersions.get(season);
    return versions.find(({ path }) => path === chosen) ?? versions[0] ?? null;
  }

  /** The episode in which the user stopped last, when it is one of this season; else -1. */
  get watchedIndex(): number {
    const played = this.lastPlayed();
    if (!played) return -1;
    const { season, episode, episodeThirdPartId } = played.history;
    if ((season ?? seasonOf(played.media ?? { season: null })) !== this.chosenSeason) return -1;
    const sameFile = this.#indexOfFile(episodeThirdPartId);
    if (sameFile >= 0) return sameFile;
    return this.availableEpisodes.findIndex(({ episodeNumber }) => episodeNumber === episode);
  }

  get selectedEpisodeIndex(): number {
    const picked = this.#indexOfFile(this.pickedFile);
    return Math.max(picked >= 0 ? picked : this.watchedIndex, 0);
  }

  /** What the play button starts. */
  get selected(): Episode | null {
    return this.availableEpisodes[this.selectedEpisodeIndex] ?? null;
  }

  #indexOfFile(file: string | null): number {
    if (!file) return -1;
    return this.availableEpisodes.findIndex(({ thirdPartId }) => thirdPartId === file);
  }

  /** Shows the first season; what was kept of it is there at once. */
  async open(media: ScraperMediaEntity): Promise<void> {
    const title = titleKeyOf(media);
    this.#title = title;
    await this.#opening.run(async (step) => {
      const [seasons, versions] = await step(
        Promise.all([
          title ? this.#findSeasons(media, title) : planSeasons(media, []),
          title ? seasonVersions.read(title) : new Map(),
        ]),
      );
      this.seasons = seasons;
      this.chosenVersions = versions;
      await step(this.chooseSeason(firstSeason(seasons)));
      inBackground(this.#keepOtherSeasons());
    });
  }

  async #findSeasons(media: ScraperMediaEntity, title: TitleKey): Promise<Seasons> {
    const { repository, seasonFiles } = this.services;
    const [rows, kept] = await Promise.all([
      repository.getScraperMediaByMediaId(title.mediaId, title.mediaType),
      seasonFiles.keptSeasons(title.mediaId),
    ]);
    const folders = new Map(rows.map((row) => [row.path, row]));
    const seen = kept.flatMap(({ path, seasonNumber }) => {
      const folder = folders.get(path);
      return folder ? [{ number: seasonNumber, folder }] : [];
    });
    return withSeenSeasons(planSeasons(media, rows), seen);
  }

  /** Ends when there is something to show, or nothing to be found. */
  async chooseSeason(season: number): Promise<void> {
    this.chosenSeason = season;
    this.availableEpisodes = [];
    this.isSearched = false;
    this.isUnreachable = false;
    this.pickedFile = null;
    this.#refreshing.cancel();
    const row = this.currentSeasonMedia;
    if (!row) return;
    await this.#loading.run(async (step) => {
      const kept = this.#kept.get(row) ?? (await this.#readKept(row, step));
      if (kept.length > 0) {
        this.#show(row, kept);
        inBackground(this.#refresh(row));
      } else await this.#refresh(row);
    });
  }

  /** A long list takes a while to read: its beginning is shown meanwhile. */
  async #readKept(row: ScraperMediaEntity, step: Step): Promise<readonly Episode[]> {
    const { seasonFiles } = this.services;
    const beginning = await step(seasonFiles.keptBeginning(row));
    if (beginning.length < BEGINNING) return beginning;
    this.availableEpisodes = beginning;
    return step(seasonFiles.kept(row));
  }

  /** Fails when the choice cannot be kept. */
  async chooseVersion(season: number, { path }: ScraperMediaEntity): Promise<void> {
    if (this.#title) await seasonVersions.save(this.#title, season, path);
    this.chosenVersions = new Map([...this.chosenVersions, [season, path]]);
    await this.chooseSeason(season);
  }

  /** Files may have come and gone since the episodes were kept. */
  async #refresh(row: ScraperMediaEntity): Promise<void> {
    await this.#refreshing.run(async (step) => {
      if (this.isSearched) await step(whenIdle());
      const found = await step(this.services.seasonFiles.find(row));
      this.#addSeasons(found.seasons, row);
      const isNews = found.episodes.length > 0 && !areAlike(found.episodes, this.availableEpisodes);
      if (isNews) this.#show(row, found.episodes);
      this.isSearched = true;
      this.isUnreachable = found.isUnreachable && this.availableEpisodes.length === 0;
    });
  }

  #show(row: ScraperMediaEntity, episodes: readonly Episode[]): void {
    this.#kept.set(row, episodes);
    this.availableEpisodes = episodes;
    this.isSearched = true;
  }

  #addSeasons(numbers: readonly number[], folder: ScraperMediaEntity): void {
    const seen = numbers.map((number) => ({ number, folder }));
    this.seasons = withSeenSeasons(this.seasons, seen);
  }

  /** One after the other; each is then there at once when it is chosen. */
  async #keepOtherSeasons(): Promise<void> {
    const done = new Set([this.chosenSeason]);
    const next = () => [...this.seasons.keys()].find((season) => !done.has(season));
    await this.#filling.run(async (step) => {
      for (let season = next(); season !== undefined; season = next()) {
        done.add(season);
        const row = this.versionOf(season)!;
        const kept = await step(this.services.seasonFiles.kept(row));
        if (kept.length > 0) {
          this.#kept.set(row, kept);
          continue;
        }
        const { episodes, seasons } = await step(this.services.seasonFiles.find(row));
        this.#kept.set(row, episodes);
        this.#addSeasons(seasons, row);
      }
    });
  }

  clear(): void {
    for (const work of [this.#opening, this.#loading, this.#refreshing, this.#filling]) {
      work.cancel();
    }
    this.seasons = new Map();
    this.chosenSeason = null;
    this.availableEpisodes = [];
    this.isSearched = false;
    this.isUnreachable = false;
  }
}

/** Whether a list shows them alike and plays the same files. */
function areAlike(episodes: readonly Episode[], others: readonly Episode[]): boolean {
  const shown = ['episodeNumber', 'name', 'stillPath', 'stillPathSrc', 'thirdPartId', 'duration'];
  return (
    episodes.length === others.length &&
    episodes.every((episode, index) =>
      (shown as (keyof Episode)[]).every((field) => episode[field] === others[index]![field]),
    )
  );
}
