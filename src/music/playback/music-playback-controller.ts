import { makeObservable, observableRef, reaction, runInAction } from 'mobx';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMusicHistoryEntity } from '../../database/history/scraper-music-history-entity';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { type Host, HostError } from '../../host/host';
import type { VelmoraPlayer } from '../../player/velmora-player';
import type { MusicFavorites } from '../songs/music-favorites';
import type { MusicStore } from '../songs/music-store';
import { resolveMusicTrackCover } from '../songs/song-cover';
import { Broadcast } from './broadcast';
import {
  type HostReport,
  isHeard,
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
import { indexInstead, nextIndex, previousIndex } from './next-song';
import { ShuffleOrder } from './shuffle-order';
import { type DetailServices, findDetails, lyricsOf } from './song-details';
import { hostFailure, type SongFailure, tellFailedSong, tellSkipped } from './song-failure';

interface MusicServices extends DetailServices {
  readonly host: Pick<Host, 'methodChannel' | 'eventChannel'>;
  readonly library: Pick<MusicStore, 'songs' | 'find'>;
  readonly repository: Pick<DatabaseRepository, 'saveMusicHistory' | 'getScraperMusicByPath'>;
  readonly favorites: Pick<MusicFavorites, 'has' | 'toggle'>;
  readonly player: Pick<VelmoraPlayer, 'getMusicPlayUrl' | 'getMusicHeaders' | 'parseMusic'>;
}

/** A song that is on its way to the host. */
interface Start {
  readonly track: ScraperMusicEntity;
  readonly autoPlay: boolean;
  /** Where it goes on, in milliseconds. Until the host is there, it counts as there. */
  readonly from: number;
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
  /** The current song has failed: only a new start can bring it back. */
  #hasFailed = false;
  /** A song that the host has taken, and that has not sounded yet. */
  #unheard: ScraperMusicEntity | null = null;
  /** Songs that could not be played since something was heard. */
  #skipped: ReadonlySet<string> = nothing;

  constructor(
    private readonly services: MusicServices,
    private readonly scope: Scope,
  ) {
    makeObservable(this, { state: observableRef });
    scope.add(() => this.#end());
    scope.add(
      reaction(
        () => services.library.songs,
        () => this.#followLibrary(),
      ),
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

  /**
   * Hears the host's reports from now on, and asks once how things stand. When there is no answer, it
   * fails for whoever has begun it, and for nobody after him.
   */
  ensureInitialized(): Promise<void> {
    this.#ready ??= this.#connect().catch((error) => {
      this.#ready = Promise.resolve();
      throw error;
    });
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
    const moved = { playlist: rest, currentIndex: currentIndex - 1 };
    if (this.#hasFailed) this.#change(moved);
    else await this.#play(moved.currentIndex, { playlist: rest, autoPlay, from: positionMs });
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
    const playlist = this.state.playlist.with(this.state.currentIndex, row);
    this.#change({ ...correctedTexts(row), playlist, error: null });
  }

  /** Songs may get their tags, or other names, while they wait in the queue. */
  #followLibrary(): void {
    const { playlist: known, currentIndex } = this.state;
    const playlist = known.map((song) => this.services.library.find(song.path) ?? song);
    if (playlist.every((song, index) => song === known[index])) return;
    const current = playlist[currentIndex];
    const isNew = current && current !== known[currentIndex];
    this.#change({ ...(isNew ? correctedTexts(current) : {}), playlist });
  }

  async refreshState(): Promise<void> {
    await this.ensureInitialized();
    await this.#askState();
  }

  async resume(): Promise<void> {
    if (this.#hasFailed) return this.#tryAgain();
    await this.ensureInitialized();
    await this.#tell('resume');
    await this.refreshState();
  }

  async playOrPause(): Promise<void> {
    if (this.#hasFailed) return this.#tryAgain();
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

  /** The one way in which a song starts. What is on its way already goes no further. */
  async #play(
    index: number,
    { autoPlay = true, from = 0, skipped = nothing, ...queue }: PlayOptions = {},
  ): Promise<void> {
    const track = (queue.playlist ?? this.state.playlist)[index]!;
    const start: Start = { track, autoPlay, from, phase: 'resetting' };
    this.#start = start;
    this.#hasFailed = false;
    this.#skipped = skipped;
    this.#showStart(start, index, queue);
    try {
      await this.#bring(start);
    } catch (error) {
      const code = error instanceof HostError ? error.code : null;
      if (this.#start === start) this.#fail(hostFailure(code), errorText(error));
      throw error;
    } finally {
      if (this.#start === start) this.#start = null;
    }
  }

  /** The queue counts at once: the next tap may come before the host has answered. */
  #showStart({ track, from }: Start, currentIndex: number, queue: Partial<Queue>): void {
    this.#change({
      ...queue,
      ...textsOf(track),
      ...lyricsOf(normaliseLyrics(track.lyrics)),
      initialized: true,
      preparing: true,
      playing: false,
      buffering: false,
      currentIndex,
      positionMs: from,
      durationMs: 0,
      playUrl: null,
      rawInform: null,
      error: null,
    });
    this.#followShuffle();
  }

  async #bring(start: Start): Promise<void> {
    const { track } = start;
    const { player } = this.services;
    await this.ensureInitialized();
    const reset = this.#tell('resetPlayer').catch(() => {});
    // What takes longest is asked for first; only the address must be there.
    const details = findDetails(track, this.services, (found) => {
      if (this.currentTrack?.path === track.path) this.#change(found);
    });
    await reset;
    if (this.#start !== start) return;
    start.phase = 'resolving';

    const address = await player.getMusicPlayUrl(track);
    if (this.#start !== start) return;
    if (!('url' in address)) {
      const { isGone: isOfFile, reason } = address;
      this.#fail({ isOfFile, reason }, 'Failed to resolve play url');
      return;
    }
    const { url } = address;
    const [header] = await Promise.all([player.getMusicHeaders(track, url), details]);
    if (this.#start === start) await this.#handOver(start, url, header);
  }

  async #handOver(start: Start, url: string, header: string): Promise<void> {
    const { track, autoPlay, from } = start;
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
    // A host that cannot jump there plays the song from its beginning.
    if (from > 0 && this.#start === start) await this.seekTo(from).catch(() => {});
    if (this.#start !== start) return;
    this.#change({ playUrl: url, preparing: false, playing: autoPlay, error: null });
    this.#unheard = track;
  }

  /** The host holds nothing of the song any more, and the address may have run out. */
  async #tryAgain(): Promise<void> {
    const { currentIndex, positionMs } = this.state;
    if (this.currentTrack) await this.#play(currentIndex, { from: positionMs });
  }

  /** The song sounds: it counts as played, and those before it as passed over. */
  #noteSound(): void {
    this.#hasFailed = false;
    this.#endSkipping();
    if (!this.#unheard) return;
    const { path, musicId } = this.#unheard;
    this.#unheard = null;
    const played = { mediaPath: path, musicId, watchedAt: Date.now() };
    this.services.repository
      .saveMusicHistory(ScraperMusicHistoryEntity.create(played))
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
    else if (!this.#hasBegun()) return;
    else if (report.event === 'completed') this.#complete();
    else if (report.event === 'error') {
      this.#fail(hostFailure(report.code), textOf(report.message) ?? 'unknown error');
    }
  }

  #merge(report: HostReport): void {
    if (this.#start) {
      this.#mergeIntoStart(report, this.#start);
      return;
    }
    if (isHeard(report, this.state)) this.#noteSound();
    // Some hosts call a song playing that will never sound.
    if (this.#hasFailed) return;
    this.#change(mergeReport(this.state, withoutEcho(report, this.#told)));
    this.#followShuffle();
  }

  /** Reports of the last song are still coming in, and only the start itself knows when it ends. */
  #mergeIntoStart(report: HostReport, { phase, from }: Start): void {
    const index = reportedIndex(report) ?? this.state.currentIndex;
    if (phase !== 'sent' || index !== this.state.currentIndex) return;
    const progress = mergeProgress(this.state, report);
    this.#change({ ...progress, preparing: true, positionMs: from || progress.positionMs });
  }

  #complete(): void {
    this.#start = null;
    this.#noteSound();
    const { durationMs, playMode, currentIndex, playlist } = this.state;
    this.#change({ ...idle, positionMs: durationMs, error: null });
    const repeats = playMode === 'singleLoop' && playlist[currentIndex];
    inBackground(repeats ? this.#play(currentIndex) : this.playNext());
  }

  /** The queue goes on where only the file is at fault, but not round and round. */
  #fail(failure: SongFailure, error: string): void {
    const autoPlay = this.#isActive();
    const track = this.currentTrack;
    this.#start = null;
    this.#hasFailed = true;
    this.#change({ ...idle, error });
    if (!track) return;
    if (!failure.isOfFile || this.#skipped.size === 0) tellFailedSong(track, failure);
    if (!failure.isOfFile) return;
    const skipped = new Set(this.#skipped).add(track.path);
    this.#skipped = skipped;
    const next = indexInstead(this.state, this.#shuffle, ({ path }) => skipped.has(path));
    if (next === null) this.#endSkipping();
    else inBackground(this.#play(next, { autoPlay, skipped }));
  }

  #endSkipping(): void {
    tellSkipped(this.#skipped);
    this.#skipped = nothing;
  }

  /** The end of the last song says nothing about the one that is on its way. */
  #hasBegun(): boolean {
    return !this.#hasFailed && (this.#start === null || this.#start.phase === 'sent');
  }

  #isActive(): boolean {
    if (this.#start) return this.#start.autoPlay;
    const { playing, preparing, buffering } = this.state;
    return playing || preparing || buffering;
  }

  async #empty(): Promise<void> {
    this.#start = null;
    this.#hasFailed = false;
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

interface PlayOptions extends Partial<Queue> {
  readonly autoPlay?: boolean;
  readonly from?: number;
  readonly skipped?: ReadonlySet<string>;
}

const nothing: ReadonlySet<string> = new Set();

const idle = { playing: false, preparing: false, buffering: false } as const;

function textsOf(track: ScraperMusicEntity) {
  return {
    title: track.title?.trim() ?? '',
    artist: track.artist?.trim() ?? '',
    album: track.album?.trim() ?? '',
    coverUrl: resolveMusicTrackCover(track),
  };
}

/** Lyrics that were found stay where the library has none. */
function correctedTexts(track: ScraperMusicEntity) {
  const lyrics = normaliseLyrics(track.lyrics);
  return { ...textsOf(track), ...(lyrics ? lyricsOf(lyrics) : {}) };
}
