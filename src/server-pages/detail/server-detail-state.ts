/*
 * Holds what a detail page shows for one item of a media server and starts its playback.
 * Construction begins the first load and ties refresh to stopped playback and to the app becoming
 * visible, with both subscriptions handed to the scope. A load publishes the item with its parent
 * series first, then the similar items and sibling episodes, whose failures shrink to empty lists
 * through orElse; failing to get the item itself fills failure. Seasons and episodes live in
 * ServerSeasons, which play reads to decide what to start and which files were chosen.
 */
import { computed, makeObservable, observable, observableRef, runInAction } from 'mobx';
import { type AppEventBus, ServerPlaybackStoppedEvent } from '../../app/events';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { Host } from '../../host/host';
import type { EmbyItem } from '../../media-servers/emby-item';
import type { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import type { MediaSource } from '../../media-servers/media-source';
import type { VelmoraPlayer } from '../../player/velmora-player';
import type { Picture } from '../../ui/cards/card';
import { ColorExtractor } from '../../ui/pictures/color-extractor';
import type { Argb } from '../../ui/pictures/dominant-color';
import { ServerSeasons } from './server-seasons';

interface ServerDetailServices {
  readonly servers: EmbyRepositoryImpl;
  readonly player: Pick<VelmoraPlayer, 'playEmby'>;
  readonly events: Pick<AppEventBus, 'on'>;
  readonly app: Pick<Host['app'], 'onVisibility'>;
}

interface Args {
  readonly itemId: string;
  readonly connection: EmbyConnectionEntity;
}

/** One film, series or episode of a media server. */
export class ServerDetailState {
  item: EmbyItem | null = null;
  /** Why there is none. */
  failure: string | null = null;
  /** Of an episode. */
  parentSeries: EmbyItem | null = null;
  similarItems: readonly EmbyItem[] = [];
  /** The other episodes of the season, for an episode. */
  relatedEpisodes: readonly EmbyItem[] = [];
  /**
   * An index into movieVersions. A film with a single source has an empty list there, so the index
   * finds nothing and no version is passed on.
   */
  chosenMovieVersion = 0;
  isFavorite = false;
  isFavoriteLoading = false;
  /** Null until the poster has told its own. */
  dominantColor: Argb | null = null;
  isOverviewExpanded = false;
  /**
   * Made for an item of whatever type, but loaded for a series alone. For a film or an episode it
   * stays empty, neither loading nor failed, and play relies on that.
   */
  readonly seasons: ServerSeasons;
  /**
   * Kept apart from the one for refreshing, so that a refresh does not displace a load still
   * waiting for its extras.
   */
  readonly #loading: Latest;
  readonly #refreshing: Latest;

  constructor(
    readonly services: ServerDetailServices,
    readonly args: Args,
    private readonly scope: Scope,
  ) {
    // Items and lists are tracked by reference: a change is seen when the field is assigned anew,
    // not when an item is edited in place.
    makeObservable(this, {
      item: observableRef,
      failure: observable,
      parentSeries: observableRef,
      similarItems: observableRef,
      relatedEpisodes: observableRef,
      chosenMovieVersion: observable,
      isFavorite: observable,
      isFavoriteLoading: observable,
      dominantColor: observable,
      isOverviewExpanded: observable,
      movieVersions: computed,
    });
    const { itemId, connection } = args;
    this.#loading = new Latest(scope);
    this.#refreshing = new Latest(scope);
    // The item's id is passed as the series id, which fits a series only; load and refresh check
    // the type before they use it.
    this.seasons = new ServerSeasons(services.servers, connection, itemId, scope);
    // Needs the fields set above, because load runs synchronously up to its first await and uses
    // #loading on the way.
    inBackground(this.load());
    const refresh = () => inBackground(this.refresh());
    scope.add(services.events.on(ServerPlaybackStoppedEvent, refresh));
    // Being hidden ends at the false on the left; only becoming visible refreshes.
    scope.add(services.app.onVisibility((isVisible) => isVisible && refresh()));
  }

  /** A film that is there only once has none to choose from. */
  get movieVersions(): readonly MediaSource[] {
    const sources = this.item?.Type === 'Movie' ? (this.item.MediaSources ?? []) : [];
    return sources.length > 1 ? sources : [];
  }

  get poster(): Picture {
    // The item's own primary image wins. An episode without one borrows that of its series, and
    // with neither the url is null, which also ends the search for a colour.
    const owner = [this.item, this.parentSeries].find((one) => one?.Id && one.ImageTags?.Primary);
    return owner ? this.pictureOf(owner) : { url: null };
  }

  readonly pictureOf = ({ Id, ImageTags }: EmbyItem): Picture =>
    ImageTags?.Primary
      ? this.services.servers.itemImage(this.args.connection, Id, ImageTags.Primary)
      : { url: null };

  readonly load = async (): Promise<void> => {
    const { servers } = this.services;
    const { connection, itemId } = this.args;
    this.failure = null;
    // Started outside the try, so a failed favourite status does not replace the page with a
    // failure.
    inBackground(this.#loadFavoriteStatus());
    try {
      await this.#loading.run(async (step) => {
        const item = await step(servers.getMedia(connection, itemId));
        // Fetched before anything is published, so item and series change in one action and the
        // poster can fall back on the series from the first draw.
        const series = await step(this.#loadParentSeries(item));
        runInAction(() => {
          this.item = item;
          this.parentSeries = series;
        });
        if (item.Type === 'Series') inBackground(this.seasons.load());
        // Has to follow the action above, since it reads the poster, which is derived from item
        // and parentSeries.
        inBackground(this.#findColor());
        // Both turn a rejected answer into an empty list, so losing one does not cost the other or
        // the item already shown.
        const [similar, related] = await step(
          Promise.all([this.#loadSimilar(), this.#loadRelatedEpisodes(item)]),
        );
        runInAction(() => {
          this.similarItems = similar;
          this.relatedEpisodes = related;
        });
      });
    } catch (error) {
      runInAction(() => (this.failure = `加载失败: ${errorText(error)}`));
    }
  };

  /** What was watched, here or elsewhere, shows on the page. */
  async refresh(): Promise<void> {
    const { item, args, services } = this;
    // Before the first item there is nothing to renew. A failure further down goes to the caller
    // and leaves the old item standing.
    if (!item) return;
    await this.#refreshing.run(async (step) => {
      const fresh = await step(services.servers.getMedia(args.connection, args.itemId));
      runInAction(() => (this.item = fresh));
      // Keeps the chosen season and version as long as the server still lists them.
      if (fresh.Type === 'Series') await this.seasons.load();
    });
  }

  /** A series plays the chosen episode, anything else itself. Answers why it does not; else null. */
  async play(index = this.seasons.chosenEpisode): Promise<string | null> {
    const { item, seasons, args, services } = this;
    if (!item) return null;
    // Episodes are still on their way, so there is no list to play from yet.
    if (seasons.isLoading) return '正在加载子集，请稍后再试';
    if (seasons.failure) return `剧集加载失败: ${seasons.failure}`;
    const title = {
      item,
      episodes: seasons.episodes,
      connection: args.connection,
      versions: this.#chosenVersions(),
    };
    // An index beyond the list starts at 0: with 8 episodes, 7 is kept and 8 becomes 0. This can
    // happen because loading the seasons again does not reset the chosen episode. Without episodes
    // the index is 0 too.
    await services.player.playEmby(title, index < seasons.episodes.length ? index : 0);
    return null;
  }

  /** Answers how it went. */
  async toggleFavorite(): Promise<void> {
    const { connection, itemId } = this.args;
    // Worked out before the request but stored after it, so a refusal leaves the old mark in place
    // and rejects to the caller.
    const isFavorite = !this.isFavorite;
    this.isFavoriteLoading = true;
    try {
      await this.services.servers.toggleFavorite(connection, itemId, isFavorite);
      runInAction(() => (this.isFavorite = isFavorite));
    } finally {
      runInAction(() => (this.isFavoriteLoading = false));
    }
  }

  readonly toggleOverview = (): void => {
    this.isOverviewExpanded = !this.isOverviewExpanded;
  };

  /**
   * Maps an item's id to the id of its chosen file. With three versions of a film and
   * chosenMovieVersion 1, the one entry names the second. Whatever has no choice is left out.
   */
  #chosenVersions(): Map<string, string> {
    const versions = new Map<string, string>();
    const add = (item: EmbyItem | null, source: MediaSource | undefined) => {
      if (item?.Id && source?.Id) versions.set(item.Id, source.Id);
    };
    add(this.item, this.movieVersions[this.chosenMovieVersion]);
    for (const episode of this.seasons.episodes) {
      const chosen = this.seasons.chosenSources.get(episode.Id ?? '');
      // Compared with undefined because 0 is a valid choice, the first file.
      if (chosen !== undefined) add(episode, episode.MediaSources?.[chosen]);
    }
    return versions;
  }

  async #loadFavoriteStatus(): Promise<void> {
    const { connection, itemId } = this.args;
    if (!itemId) return;
    this.isFavoriteLoading = true;
    try {
      const isFavorite = await this.services.servers.isFavorite(connection, itemId);
      runInAction(() => (this.isFavorite = isFavorite));
    } finally {
      runInAction(() => (this.isFavoriteLoading = false));
    }
  }

  async #loadParentSeries({ Type, SeriesId }: EmbyItem): Promise<EmbyItem | null> {
    if (Type !== 'Episode' || !SeriesId) return null;
    // A series that cannot be had gives null, and the episode is shown without it.
    return orElse(null, this.services.servers.getMedia(this.args.connection, SeriesId));
  }

  async #loadSimilar(): Promise<readonly EmbyItem[]> {
    const { connection, itemId } = this.args;
    const answer = this.services.servers.getSimilar(connection, itemId);
    return (await orElse(null, answer))?.Items ?? [];
  }

  async #loadRelatedEpisodes(item: EmbyItem): Promise<readonly EmbyItem[]> {
    const { Type, SeriesId, SeasonId, Id } = item;
    if (Type !== 'Episode' || !SeriesId || !SeasonId) return [];
    const { servers } = this.services;
    const episodes = servers.getEpisodes(this.args.connection, SeasonId, SeriesId);
    // The episode on the page is taken out by its id, leaving its siblings.
    return (await orElse([], episodes)).filter((episode) => episode.Id !== Id);
  }

  async #findColor(): Promise<void> {
    const { url, headers } = this.poster;
    if (!url) return;
    const color = await ColorExtractor.extractDominantColor(url, headers);
    // This wait is not a step of #loading, so the closed scope has to be checked by hand before
    // writing.
    if (!this.scope.closed) {
      runInAction(() => (this.dominantColor = ColorExtractor.getBackgroundColor(color)));
    }
  }
}

/** For parts without which the page is still worth seeing. */
async function orElse<T>(fallback: T, answer: Promise<T>): Promise<T> {
  try {
    // The await keeps a rejection inside this try; returning the bare promise would carry it past
    // the catch.
    return await answer;
  } catch (error) {
    console.warn(`Error loading Emby data: ${errorText(error)}`);
    return fallback;
  }
}
