import { makeObservable, observableRef, reaction, runInAction } from 'mobx';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../../app/events';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMusicHistoryEntity } from '../../database/history/scraper-music-history-entity';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { Host } from '../../host/host';
import type { VelmoraPlayer } from '../../player/velmora-player';
import type { MusicFavorites } from '../songs/music-favorites';
import { resolveMusicTrackCover } from '../songs/song-cover';
import { Broadcast } from './broadcast';
import {
  type HostReport,
  isStateReport,
  levelsOf,
  mergeProgress,
  mergeReport,
  readHostReport,
  reportedIndex,
  spectrumOf,
  textOf,
  withoutEcho,
} from './host-report';
import { normaliseLyrics } from './lyrics-text';
import {
  currentTrackOf,
  type MusicPlaybackState,
  type MusicPlayMode,
  playModes,
  type SpectrumData,
  silence,
  type VuLevels,
} from './music-playback-state';
import { nextIndex, previousIndex } from './next-song';
import { ShuffleOrder } from './shuffle-order';
import { type DetailServices, findDetails, lyricsOf } from './song-details';

interface MusicServices extends DetailServices {
  readonly host: Pick<Host, 'methodChannel' | 'eventChannel'>;
  readonly events: AppEventBus;
  readonly repository: Pick<DatabaseRepository, 'saveMusicHistory' | 'getScraperMusicByPath'>;
  readonly favorites: Pick<MusicFavorites, 'has' | 'toggle'>;
  readonly player: Pick<VelmoraPlayer, 'getMusicPlayUrl' | 'getMusicHeaders' | 'parseMusic'>;
}

/** A song that is on its way to the host. */
interface Start {
  readonly track: ScraperMusicEntity;
  readonly autoPlay: boolean;
  /**
   * Until the host is reset it reports the old song, and until it has been told to play, nothing
   * that ends can be the new one.
   */
  phase: 'resetting' | 'resolving' | 'sent';
}

/** The app's one music player: its queue, and all that the music pages know of what plays. */
export class MusicPlaybackController {
  state: MusicPlaybackState = silence;
  readonly vuLevels = new Broadcast<VuLevels>();
  readonly spectrum = new Broadcast<SpectrumData>();
  readonly #shuffle = new ShuffleOrder();
  #start: Start | null = null;
  /** With what the host was last told to play. */
  #told: HostReport = {};
  #ready: Promise<void> | null = null;

  constructor(
    private readonly services: MusicServices,
    private readonly scope: Scope,
  ) {
    makeObservable(this, { state: observableRef });
    scope.add(() => this.#end());
    scope.add(
      services.events.on(ScraperMediaUpdatedEvent, (event) => {
        // A scan may have read the song's tags meanwhile.
        if (event.concerns('music')) inBackground(this.reloadCurrentTrackFromDatabase());
      }),
    );
    scope.add(
      reaction(
        () => this.currentTrack !== null && services.favorites.has(this.currentTrack.path),
        (isFavorite) => this.#change({ isFavorite }),
      ),
    );
  }

  get currentTrack(): ScraperMusicEntity | null {
    return currentTrackOf(this.state);
  }

  /** Hears the host's reports from now on, and asks once how things stand. */
  ensureInitialized(): Promise<void> {
    this.#ready ??= this.#connect();
    return this.#ready;
  }

  startTracks(
    tracks: readonly ScraperMusicEntity[],
    { playlistName, startIndex }: { playlistName?: string | null; startIndex: number },
  ): void {
    if (!tracks[startIndex]) return;
    const playlist = [...tracks];
    const name = playlistName ?? this.state.playlistName;
    inBackground(this.#play(startIndex, { playlist, playlistName: name.trim() }));
  }

  async playTrackAt(index: number): Promise<void> {
    if (this.state.playlist[index]) await this.#play(index);
  }

  async playNext(): Promise<void> {
    const next = nextIndex(this.state, this.#shuffle);
    if (next !== null) await this.#play(next);
  }

  async playPrevious(): Promise<void> {
    const previous = previousIndex(this.state, this.#shuffle);
    if (previous !== null) await this.#play(previous);
  }

  async removeTrackAt(index: number): Promise<void> {
    const { playlist, currentIndex, positionMs } = this.state;
    if (!playlist[index]) return;
    const rest = playlist.toSpliced(index, 1);
    if (rest.length === 0) return this.#empty();
    const autoPlay = this.#isActive();
    if (index > currentIndex) {
      this.#change({ playlist: rest });
      if (this.state.playMode === 'shuffle') this.#shuffle.beginWith(currentIndex, rest.length);
      return;
    }
    if (index === currentIndex) {
      await this.#play(Math.min(index, rest.length - 1), { playlist: rest, autoPlay });
      return;
    }
    const isStarted = await this.#play(currentIndex - 1, { playlist: rest, autoPlay });
    if (isStarted && positionMs > 0) await this.seekTo(positionMs);
  }

  setPlayMode(mode: MusicPlayMode): void {
    const { playMode, currentIndex, playlist } = this.state;
    if (mode === playMode) return;
    if (mode === 'shuffle') this.#shuffle.beginWith(currentIndex, playlist.length);
    this.#change({ playMode: mode });
  }

  cyclePlayMode(): void {
    const next = (playModes.indexOf(this.state.playMode) + 1) % playModes.length;
    this.setPlayMode(playModes[next]!);
  }

  /** Answers whether the song is a favourite now; null when there is none in the library. */
  async toggleCurrentFavorite(): Promise<boolean | null> {
    const path = this.currentTrack?.path;
    return path === undefined ? null : this.services.favorites.toggle(path);
  }

  /** Shows what somebody has corrected; the host plays on. */
  async reloadCurrentTrackFromDatabase(): Promise<void> {
    const path = this.currentTrack?.path;
    if (path === undefined) return;
    const row = await this.services.repository.getScraperMusicByPath(path);
    if (!row || this.currentTrack?.path !== path) return;
    const lyrics = normaliseLyrics(row.lyrics);
    this.#change({
      ...textsOf(row),
      ...(lyrics ? lyricsOf(lyrics) : {}),
      playlist: this.state.playlist.with(this.state.currentIndex, row),
      error: null,
    });
  }

  async refreshState(): Promise<void> {
    await this.ensureInitialized();
    await this.#askState();
  }

  async resume(): Promise<void> {
    await this.ensureInitialized();
    await this.#tell('resume');
    await this.refreshState();
  }

  async playOrPause(): Promise<void> {
    await this.ensureInitialized();
    await this.#tell(this.state.playing ? 'pause' : 'resume');
    await this.refreshState();
  }

  async seekTo(positionMs: number): Promise<void> {
    await this.ensureInitialized();
    await this.#tell('seekTo', { positionMs });
  }

  async setVuMeterEnabled(enabled: boolean): Promise<void> {
    // A host without meters shows none; the music plays on.
    await this.ensureInitialized()
      .then(() => this.#tell('setVuMeterEnabled', { enabled }))
      .catch(() => {});
  }

  async #connect(): Promise<void> {
    const events = this.services.host.eventChannel('music_playback/events');
    const stop = events.listen(
      (event) => this.#hear(event),
      (error) => this.#change({ error: errorText(error) }),
    );
    this.scope.add(stop);
    await this.#askState();
  }

  async #askState(): Promise<void> {
    const report = readHostReport(await this.#tell('getState'));
    if (report) this.#merge(report);
  }

  #tell(method: string, args?: object): Promise<unknown> {
    return this.services.host.methodChannel('music_playback').invoke(method, args);
  }

  /**
   * The one way in which a song starts. What is on its way already goes no further. Answers whether
   * the song has reached the host.
   */
  async #play(
    index: number,
    { autoPlay = true, ...queue }: Partial<Queue> & { autoPlay?: boolean } = {},
  ): Promise<boolean> {
    const track = (queue.playlist ?? this.state.playlist)[index]!;
    const start: Start = { track, autoPlay, phase: 'resetting' };
    this.#start = start;
    this.#showStart(track, index, queue);
    try {
      return await this.#bring(start);
    } catch (error) {
      if (this.#start === start) this.#change({ preparing: false, error: errorText(error) });
      throw error;
    } finally {
      if (this.#start === start) this.#start = null;
    }
  }

  /** The queue counts at once: the next tap may come before the host has answered. */
  #showStart(track: ScraperMusicEntity, currentIndex: number, queue: Partial<Queue>): void {
    this.#change({
      ...queue,
      ...textsOf(track),
      ...lyricsOf(normaliseLyrics(track.lyrics)),
      initialized: true,
      preparing: true,
      playing: false,
      buffering: false,
      currentIndex,
      positionMs: 0,
      durationMs: 0,
      playUrl: null,
      rawInform: null,
      error: null,
    });
    this.#followShuffle();
  }

  async #bring(start: Start): Promise<boolean> {
    const { track, autoPlay } = start;
    const { player } = this.services;
    await this.ensureInitialized();
    const reset = this.#tell('resetPlayer').catch(() => {});
    // What takes longest is asked for first; only the address must be there.
    const details = findDetails(track, this.services, (found) => {
      if (this.currentTrack?.path === track.path) this.#change(found);
    });
    await reset;
    if (this.#start !== start) return false;
    start.phase = 'resolving';

    const url = await player.getMusicPlayUrl(track);
    if (this.#start !== start) return false;
    if (!url) {
      this.#change({ preparing: false, error: 'Failed to resolve play url' });
      return false;
    }
    const [header] = await Promise.all([player.getMusicHeaders(track, url), details]);
    if (this.#start !== start) return false;

    start.phase = 'sent';
    const { title, artist, album, coverUrl, currentIndex, rawInform } = this.state;
    this.#told = {
      url,
      ...(header ? { header } : {}),
      title,
      artist,
      album,
      coverUrl,
      rawInform: rawInform ?? '',
      lyricsLines: this.state.lyricsLines,
      currentIndex,
      positionMs: 0,
      durationMs: 0,
      autoPlay,
    };
    await this.#tell('play', this.#told);
    if (this.#start !== start) return false;
    this.#change({ playUrl: url, preparing: false, playing: autoPlay, error: null });
    inBackground(this.#remember(track));
    return true;
  }

  async #remember({ path, musicId }: ScraperMusicEntity): Promise<void> {
    const watchedAt = Date.now();
    await this.services.repository
      .saveMusicHistory(ScraperMusicHistoryEntity.create({ mediaPath: path, musicId, watchedAt }))
      // The song may have left the library meanwhile; it plays all the same.
      .catch(() => {});
  }

  #hear(event: unknown): void {
    const report = readHostReport(event);
    if (!report) return;
    const levels = report.event === 'vu' && levelsOf(report);
    const spectrum = report.event === 'spectrum' && spectrumOf(report);
    if (levels) this.vuLevels.send(levels);
    else if (spectrum) this.spectrum.send(spectrum);
    else if (isStateReport(report)) this.#merge(report);
    else if (report.event === 'completed') this.#complete();
    else if (report.event === 'error') this.#fail(report);
  }

  #merge(report: HostReport): void {
    if (this.#start) {
      this.#mergeIntoStart(report, this.#start);
      return;
    }
    this.#change(mergeReport(this.state, withoutEcho(report, this.#told)));
    this.#followShuffle();
  }

  /** Reports of the last song are still coming in, and only the start itself knows when it ends. */
  #mergeIntoStart(report: HostReport, { phase }: Start): void {
    const index = reportedIndex(report) ?? this.state.currentIndex;
    if (phase !== 'sent' || index !== this.state.currentIndex) return;
    this.#change({ ...mergeProgress(this.state, report), preparing: true });
  }

  #complete(): void {
    if (!this.#endsCurrent()) return;
    const { durationMs, playMode, currentIndex, playlist } = this.state;
    this.#change({ ...idle, positionMs: durationMs, error: null });
    const repeats = playMode === 'singleLoop' && playlist[currentIndex];
    inBackground(repeats ? this.#play(currentIndex) : this.playNext());
  }

  #fail({ message }: HostReport): void {
    if (this.#endsCurrent()) this.#change({ ...idle, error: textOf(message) ?? 'unknown error' });
  }

  /** The end of the last song says nothing about the one that is on its way. */
  #endsCurrent(): boolean {
    if (this.#start && this.#start.phase !== 'sent') return false;
    this.#start = null;
    return true;
  }

  #isActive(): boolean {
    if (this.#start) return this.#start.autoPlay;
    const { playing, preparing, buffering } = this.state;
    return playing || preparing || buffering;
  }

  async #empty(): Promise<void> {
    this.#start = null;
    const { playlistName } = this.state;
    runInAction(() => {
      this.state = { ...silence, initialized: true, playlistName };
    });
    await this.ensureInitialized();
    await this.#tell('stop');
  }

  #followShuffle(): void {
    const { playMode, currentIndex, playlist } = this.state;
    if (playMode === 'shuffle') this.#shuffle.follow(currentIndex, playlist.length);
  }

  #change(change: Partial<MusicPlaybackState>): void {
    runInAction(() => {
      this.state = { ...this.state, ...change };
    });
  }

  /** The next user must not hear what the last one played. */
  #end(): void {
    this.#start = null;
    if (this.#ready) inBackground(this.#tell('stop'));
  }
}

type Queue = Pick<MusicPlaybackState, 'playlist' | 'playlistName'>;

const idle = { playing: false, preparing: false, buffering: false } as const;

function textsOf(track: ScraperMusicEntity) {
  return {
    title: track.title?.trim() ?? '',
    artist: track.artist?.trim() ?? '',
    album: track.album?.trim() ?? '',
    coverUrl: resolveMusicTrackCover(track),
  };
}
