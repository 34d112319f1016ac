import { compareShallow, makeObservable, observable, observableRef } from 'mobx';
import { type AppEventBus, ScraperMediaHistoryUpdatedEvent } from '../app/events';
import { whenIdle } from '../base/give-way';
import { inBackground } from '../base/in-background';
import { Latest, type Step } from '../base/latest';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import type { HistoryWithMedia } from '../database/history/history-operations';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { type TitleKey, titleKeyOf } from '../database/library/title-key';
import type { ZelMediaDetailInfo } from '../database/library/zel-media-detail-info';
import { logcatd } from '../host/log';
import { mediaOf } from '../library/collections/collection-media';
import type { FavoriteCubit } from '../library/favourites/favorite-cubit';
import type { LibraryStore } from '../library/library-store';
import type { VelmoraPlayer } from '../player/velmora-player';
import type { Argb } from '../ui/pictures/dominant-color';
import { isFilm, isSeries } from './detail-texts';
import { SeriesEpisodes, type SeriesServices } from './episodes/series-episodes';
import { distinctVersions } from './file/film-versions';
import { buildTags, fileTags } from './file/stream-tags';
import { choosePlay, type PlayChoice, playEpisode } from './play-choice';
import { findPageColor } from './title/page-color';
import { MediaRatingCacheHelper } from './title/rating-cache';
import {
  findSimilar,
  getLogoUrl,
  noDetails,
  type TitleApi,
  type TitleDetails,
  titleQuestions,
} from './title/title-details';

export interface DetailServices {
  repository: Pick<
    DatabaseRepository,
    | 'getScraperMediaByPath'
    | 'getScraperMediaByMediaId'
    | 'getScraperMediaHistoryWithMediaId'
    | 'getScraperMediaHistoryWithPath'
    | 'getZelMediaDetailInfo'
    | 'updateTotalSeasonsByMediaId'
  >;
  api: TitleApi;
  seasonFiles: SeriesServices['seasonFiles'];
  player: Pick<VelmoraPlayer, 'parseMedia' | 'playScraperMedia' | 'playScraperMediaOnEpisode'>;
  favorites: Pick<FavoriteCubit, 'checkFavoriteStatus'>;
  library: Pick<LibraryStore, 'media' | 'load' | 'find'>;
  events: AppEventBus;
}

/** How many of the newest titles are looked through for similar ones. */
const CANDIDATES = 50;
/** While a scan keeps the page busy, the backend is still asked so soon after the page is drawn. */
const PATIENCE = 100;

/**
 * One film or series of the library. What the library knows is there at once; what the backend knows
 * follows piece by piece.
 */
export class MediaDetailState {
  /** The row on show: for a film, the chosen version. */
  media: ScraperMediaEntity;
  title: TitleDetails = noDetails;
  /** What the player found in the file. */
  mediaDetailInfo: ZelMediaDetailInfo | null = null;
  tags: readonly string[] = [];
  /** Where the user stopped last in this title. */
  history: HistoryWithMedia | null = null;
  dominantColor: Argb | null = null;
  movieVersionList: readonly ScraperMediaEntity[] = [];
  isOverviewExpanded = false;
  readonly episodes: SeriesEpisodes;
  /** Settles when the play button knows where the user stopped, and in which copy. */
  whenReady: Promise<unknown> = Promise.resolve();
  /** The user has picked a copy of the film; otherwise the one that was watched last plays. */
  #isVersionPicked = false;

  readonly #questions: ReturnType<typeof titleQuestions>;
  readonly #loading: Latest;
  readonly #playedLoading: Latest;
  readonly #streamsLoading: Latest;

  constructor(
    private readonly services: DetailServices,
    mediaEntity: ScraperMediaEntity,
    scope: Scope,
  ) {
    this.media = mediaEntity;
    makeObservable(this, {
      media: observableRef,
      title: observableRef,
      mediaDetailInfo: observableRef,
      tags: observableRef,
      history: observableRef,
      dominantColor: observable,
      movieVersionList: observableRef,
      isOverviewExpanded: observable,
    });
    this.episodes = new SeriesEpisodes(services, () => this.history, scope);
    this.#questions = titleQuestions(services.api);
    this.#loading = new Latest(scope);
    this.#playedLoading = new Latest(scope);
    this.#streamsLoading = new Latest(scope);
    scope.add(
      services.events.on(ScraperMediaHistoryUpdatedEvent, () => inBackground(this.#loadHistory())),
    );
    inBackground(this.load());
    inBackground(services.favorites.checkFavoriteStatus(mediaEntity.path));
  }

  /** Gathers everything about the row on show. A newer run, or the page's end, cuts it short. */
  async load(): Promise<void> {
    const opened = this.media;
    const title = titleKeyOf(opened);
    const tags = fileTags(opened.path);
    if (tags.length > 0) this.tags = tags;
    if (title) {
      const mediaRating = MediaRatingCacheHelper.getMemoryCache(title.mediaType, title.mediaId);
      if (mediaRating) this.#show({ mediaRating });
    }
    // The backend does not know titles from there, whatever their number.
    const asked = opened.sourceType === 'douban' ? null : title;
    await this.#loading.run(async (step) => {
      // What the library knows comes in this order: the play button waits for the first.
      const history = this.#loadHistory();
      const versions = this.#loadVersions(step);
      this.whenReady = Promise.all([history, versions]);
      const episodes = isSeries(opened) ? this.episodes.open(opened) : Promise.resolve();
      await Promise.all([
        history,
        episodes,
        versions,
        this.#refreshRow(step),
        this.#loadColor(step),
        this.#loadStreams(asked !== null, episodes),
        asked && this.#loadTitle(asked, step),
      ]);
    });
  }

  /** Lists may hold a row as it was a while ago. */
  async #refreshRow(step: Step): Promise<void> {
    const opened = this.media;
    const stored = await step(this.services.repository.getScraperMediaByPath(opened.path));
    if (!stored || this.media !== opened || compareShallow(stored, opened)) return;
    const isSameTitle = stored.mediaId === opened.mediaId && stored.mediaType === opened.mediaType;
    if (isSameTitle) this.media = stored;
    else await this.showCorrected(stored);
  }

  async #loadTitle(title: TitleKey, step: Step): Promise<void> {
    // The page is drawn with what the phone knows; asking others would only delay it.
    await step(Promise.allSettled([this.whenReady]));
    await step(whenIdle(PATIENCE));
    const people = this.#questions.requestMediaActor(title);
    const detail = await step(this.#questions.requestMediaDetail(title));
    const mediaInfo = detail?.mediaInfo;
    if (mediaInfo) {
      const logoUrl = getLogoUrl(detail.imgs, title.mediaType);
      this.#show({ mediaInfo, logoUrl });
      if (mediaInfo.number_of_seasons !== null) {
        this.#keepSeasonCount(title, mediaInfo.number_of_seasons);
      }
    }
    await Promise.all([
      step(people).then((actorList) => actorList && this.#show({ actorList })),
      step(this.#questions.loadMediaRatingWithCache(title)).then(
        (mediaRating) => mediaRating && this.#show({ mediaRating }),
      ),
      mediaInfo && this.#loadSimilar(step),
      mediaInfo && !this.title.logoUrl && this.#loadOtherLogo(title, step),
    ]);
  }

  /** Without those that were removed meanwhile. */
  get similarMedia(): readonly ScraperMediaEntity[] {
    return mediaOf(this.title.similarMediaList, this.services.library);
  }

  #show(details: Partial<TitleDetails>): void {
    this.title = { ...this.title, ...details };
  }

  async #loadOtherLogo(title: TitleKey, step: Step): Promise<void> {
    const logoUrl = await step(this.#questions.loadLogoFromTMDB(title));
    if (logoUrl) this.#show({ logoUrl });
  }

  /** Poster cards say how many seasons there are. */
  #keepSeasonCount({ mediaId, mediaType }: TitleKey, seasons: number): void {
    this.services.repository
      .updateTotalSeasonsByMediaId(mediaId, mediaType, seasons)
      .catch((error) => logcatd(`updateTotalSeasonsByMediaId: ${errorText(error)}`));
  }

  async #loadSimilar(step: Step): Promise<void> {
    const { library } = this.services;
    await step(library.load());
    const { media } = this;
    const newest: ScraperMediaEntity[] = [];
    for (const row of library.media) {
      if (row.mediaType === media.mediaType) newest.push(row);
      if (newest.length === CANDIDATES) break;
    }
    this.#show({ similarMediaList: findSimilar(media, this.title.mediaInfo!, newest) });
  }

  async #loadHistory(): Promise<void> {
    const title = titleKeyOf(this.media);
    if (!title) return;
    const { repository } = this.services;
    await this.#playedLoading.run(async (step) => {
      this.history = await step(
        this.#isVersionPicked
          ? repository.getScraperMediaHistoryWithPath(this.media.path)
          : repository.getScraperMediaHistoryWithMediaId(title.mediaId, title.mediaType),
      );
      this.episodes.pickedFile = null;
    });
  }

  /** The file that the play button means: its position is the one that the button tells. */
  get playedFile(): ScraperMediaEntity {
    return (isFilm(this.media) && this.history?.media) || this.media;
  }

  async #loadVersions(step: Step): Promise<void> {
    const title = titleKeyOf(this.media);
    if (!title || !isFilm(this.media)) return;
    const { repository } = this.services;
    const rows = await step(repository.getScraperMediaByMediaId(title.mediaId, title.mediaType));
    this.movieVersionList = distinctVersions(rows);
  }

  /**
   * What is in the file: as it was found before, or as the player finds it now. Of a series it looks
   * into the first episode, which may lie elsewhere than the opened row.
   */
  async #loadStreams(mayBeStored: boolean, episodes: Promise<void>): Promise<void> {
    const { media } = this;
    await this.#streamsLoading.run(async (step) => {
      const isStored = async ({ path }: ScraperMediaEntity) => {
        if (!mayBeStored) return false;
        const stored = await step(this.services.repository.getZelMediaDetailInfo(path));
        if (stored) this.#showStreams(stored);
        return stored !== null;
      };
      if ((await isStored(media)) || this.mediaDetailInfo) return;
      await step(episodes);
      const season = this.episodes.currentSeasonMedia ?? media;
      if (season.path === media.path || !(await isStored(season))) await this.#probe(season, step);
    });
  }

  /** Many files cannot be looked into: the page then shows what it has. */
  async #probe(media: ScraperMediaEntity, step: Step): Promise<void> {
    const thirdPartId = isSeries(media) ? this.episodes.availableEpisodes[0]?.thirdPartId : null;
    if (isSeries(media) && !thirdPartId) return;
    const found = await step(
      this.services.player.parseMedia(media, { thirdPartId }).catch((error) => {
        logcatd(`parseMedia: ${errorText(error)}`);
        return null;
      }),
    );
    if (found) this.#showStreams(found);
  }

  #showStreams(info: ZelMediaDetailInfo): void {
    this.mediaDetailInfo = info;
    this.tags = buildTags(info);
  }

  async #loadColor(step: Step): Promise<void> {
    this.dominantColor = await step(findPageColor(this.media));
  }

  readonly toggleOverview = (): void => {
    this.isOverviewExpanded = !this.isOverviewExpanded;
  };

  /** Shows another version of the film; the play button and the rest of the page mean it from now on. */
  async onMovieVersionSelected(version: ScraperMediaEntity): Promise<void> {
    this.media = version;
    this.#isVersionPicked = true;
    this.history = null;
    inBackground(this.#loadHistory());
    inBackground(this.services.favorites.checkFavoriteStatus(version.path));
    await this.#streamsLoading.run((step) => this.#probe(version, step));
  }

  /** The file is another title than was thought. What belongs to the file stays. */
  async showCorrected(media: ScraperMediaEntity): Promise<void> {
    this.media = media;
    this.#isVersionPicked = false;
    this.#show(noDetails);
    this.history = null;
    this.movieVersionList = [];
    this.episodes.clear();
    await this.load();
  }

  /** Starts the player. Answers with the word for a toast when there is nothing to play. */
  async play(): Promise<string | null> {
    const { playedFile: media, history, episodes } = this;
    const { selected: selectedEpisode, currentSeasonMedia, isSearched } = episodes;
    return this.#startChoice(
      choosePlay({ media, history, selectedEpisode, currentSeasonMedia, isSearched }),
    );
  }

  /** The same for one episode of the chosen season. */
  async playEpisode(index: number): Promise<string | null> {
    const episode = this.episodes.availableEpisodes[index];
    if (!episode) return null;
    this.episodes.pickedFile = episode.thirdPartId;
    return this.#startChoice(playEpisode(this.episodes.currentSeasonMedia ?? this.media, episode));
  }

  async #startChoice(choice: PlayChoice | null): Promise<string | null> {
    if (!choice) return null;
    if (choice.kind === 'refusal') return choice.text;
    try {
      await this.#start(choice);
      return null;
    } catch (error) {
      logcatd(`play: ${errorText(error)}`);
      return '播放失败';
    }
  }

  #start(choice: Exclude<PlayChoice, { kind: 'refusal' }>): Promise<void> {
    const { player } = this.services;
    const { logoUrl } = this.title;
    return choice.kind === 'file'
      ? player.playScraperMedia(choice.row, logoUrl)
      : player.playScraperMediaOnEpisode(choice.row, choice, logoUrl);
  }
}
