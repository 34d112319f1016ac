/*
 * Runs the scan service and its video and music helpers over a database and a host in memory,
 * while one object plays both the backend and the probe for song tags. Starting it installs the
 * host, opens the database, subscribes two recorders to the event bus and then builds the helpers
 * and the service around the same bus and repository. A test steers the answers by setting fields
 * of the backend, before or between scans, and afterwards reads what the calls left in its lists.
 * Requests for a scan are built from plain names and can be overridden field by field.
 */
import { AppEventBus, ScraperCompletedEvent, ScraperProgressEvent } from '../app/events';
import type { MediaDetailInfo } from '../backend/media-details';
import {
  type MusicResult,
  musicResult,
  type ScraperMusicRequest,
  scraperMusicRequest,
} from '../backend/music-results';
import {
  type MediaResult,
  mediaResult,
  type ScraperMedia,
  scraperMedia,
} from '../backend/title-lookup';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { Scope } from '../base/scope';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { openMemoryDatabase } from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import type { ZelMusicDetailInfo } from '../player/media-probe';
import type { SourceEntry } from '../sources/source-driver';
import { type MadeUpSource, madeUpEntry } from '../sources/testing/made-up-source';
import type { ScanRequest } from './scan-request';
import { ScraperMediaHelper } from './scraper-media-helper';
import { ScraperMusicHelper } from './scraper-music-helper';
import { ScraperService } from './scraper-service';

type ReportCall = Parameters<VelmoraApiService['reportScraperResults']>;

/** The scanner over a database in memory and a backend that answers as the test says. */
export async function startTestScanner() {
  const host = new MemoryHost();
  const log: string[] = [];
  // `void` drops the new length that `push` returns, so the handler answers undefined.
  host.handle('velmora_player', (_, line) => void log.push((line as { log: string }).log));
  // The helpers write their log without being given a host, so it has to be in place before they
  // run.
  setHost(host);

  const { repository } = await openMemoryDatabase();
  const events = new AppEventBus();
  const progress: string[] = [];
  const completed: object[] = [];
  // Events are flattened to one text each, in the order they were fired: three entries added to a
  // fresh count give "collecting 0.3 正在扫描... 已经扫描3".
  events.on(ScraperProgressEvent, ({ fields }) => {
    progress.push(`${fields.type} ${fields.progress} ${fields.message}`);
  });
  events.on(ScraperCompletedEvent, ({ fields }) => completed.push(fields));

  const session = new Scope();
  const backend = new TestBackend();
  const media = new ScraperMediaHelper(backend, repository, events);
  const music = new ScraperMusicHelper(backend, repository);
  // Looks `tagsOf` up at the time of the call, so a test may replace it after the start.
  const player = { parseMusic: async (song: ScraperMusicEntity) => backend.tagsOf(song) };
  const services = { events, media, music, player, repository };
  const scanner = new ScraperService(services, session);
  return { session, backend, completed, events, host, log, media, progress, repository, scanner };
}

export type TestScanner = Awaited<ReturnType<typeof startTestScanner>>;

/** Knows every file as a film of the same name, until it is told otherwise. */
export class TestBackend {
  /**
   * One inner list for each call, failed calls included.
   */
  readonly batches: ScraperMedia[][] = [];
  readonly reports: ReportCall[] = [];
  /** The most questions that were open at the same time. */
  mostAtOnce = 0;
  #open = 0;
  /** Thrown in place of an answer. */
  failure: Error | null = null;
  /**
   * The helpers accept 0 alone; with another code they show `msg` and ignore the data, which is
   * sent all the same.
   */
  code = 0;
  reportFailure: Error | null = null;
  /**
   * Null means that the file is unknown. By default different files share the id 7, so a test
   * about separate titles has to set its own.
   */
  identify: (item: ScraperMedia) => Partial<MediaResult> | null = ({ path }) => ({
    media_type: 'movie',
    name: path,
    id: 7,
  });

  async scraperMedia(body: readonly object[]) {
    // Raised before the pause: when a second call starts while the first one waits, the count
    // reaches 2 and the maximum keeps it.
    this.mostAtOnce = Math.max(this.mostAtOnce, ++this.#open);
    // Holds the question open for a turn of the event loop, so that calls can overlap. It is no
    // `setTimeout`, so tests that fake that one still get their answers.
    await new Promise((resolve) => setImmediate(resolve));
    this.#open--;
    const items = body.map(scraperMedia);
    this.batches.push(items);
    // Thrown after the count went down and the batch was noted, so a failure disturbs neither.
    if (this.failure) throw this.failure;
    const data = items.map((item) => {
      const found = this.identify(item);
      return { ...item, scraperType: null, mediaResult: found && mediaResult(found) };
    });
    return { data: { code: this.code, msg: '忙', success: null, data }, response };
  }

  /** How many seasons a series has, and of which series it was asked. */
  seasons: number | null = null;
  /**
   * Repeated ids stay in, which shows whether a series was asked about twice.
   */
  readonly countedSeries: unknown[] = [];

  async getMediaDetail({ id }: { id: unknown }) {
    this.countedSeries.push(id);
    // The cast hides that the other fields are absent; code that reads one of them gets undefined
    // here.
    const mediaInfo = { number_of_seasons: this.seasons } as MediaDetailInfo;
    return { data: { data: { mediaInfo, imgs: null } }, response };
  }

  async reportScraperResults(...call: ReportCall) {
    // A refused report is not recorded: `reports` holds what was taken.
    if (this.reportFailure) throw this.reportFailure;
    this.reports.push(call);
    return { data: { success: true, msg: null, code: 200, data: null }, response };
  }

  /** What went into which of the user's collections. */
  readonly collected: Parameters<VelmoraApiService['addCollectionMedia']>[] = [];

  async addCollectionMedia(...call: Parameters<VelmoraApiService['addCollectionMedia']>) {
    this.collected.push(call);
    return { data: { success: true, msg: null, code: 200 }, response };
  }

  /** What the host's probe reads from a song. */
  tagsOf: (song: ScraperMusicEntity) => ZelMusicDetailInfo | null = () => null;
  readonly songs: ScraperMusicRequest[][] = [];
  readonly songReports: Parameters<VelmoraApiService['reportScraperMusicResults']>[] = [];
  /**
   * With null the song is stored under its own tags and without a `musicId`, so no report follows.
   */
  recognise: (song: ScraperMusicRequest) => Partial<MusicResult> | null = () => null;

  /**
   * Shares `failure` and `code` with the videos, but answers without a pause and does not count
   * towards `mostAtOnce`.
   */
  async scraperMusic(body: readonly Partial<ScraperMusicRequest>[]) {
    const songs = body.map(scraperMusicRequest);
    this.songs.push(songs);
    if (this.failure) throw this.failure;
    const data = songs.map((song) => {
      const found = this.recognise(song);
      return { ...song, musicResult: found && musicResult(found) };
    });
    return { data: { code: this.code, msg: '忙', success: null, data }, response };
  }

  async reportScraperMusicResults(
    ...call: Parameters<VelmoraApiService['reportScraperMusicResults']>
  ) {
    this.songReports.push(call);
    return { data: { success: true, msg: null, code: 200 }, response };
  }

  readonly collectedSongs: Parameters<VelmoraApiService['addMusicToCollection']>[] = [];

  async addMusicToCollection(...call: Parameters<VelmoraApiService['addMusicToCollection']>) {
    this.collectedSongs.push(call);
    return { data: { success: true, msg: null, code: 200 }, response };
  }

  /**
   * In the order in which the batches were noted; a path that was asked about twice appears twice.
   */
  get paths(): (string | null)[] {
    return this.batches.flat().map(({ path }) => path);
  }
}

/**
 * `never` fits whatever response type a caller expects. The methods read it when they are called,
 * by which time the module has been evaluated, so it may stand below the class.
 */
const response = { status: 200, statusText: '', headers: {}, data: null } as never;

/** A scan of these entries of the first folder; names that end with "/" are folders. */
export function scanOf(
  source: MadeUpSource,
  names: readonly string[],
  more: Partial<ScanRequest> = {},
): ScanRequest {
  const entries: SourceEntry[] = names.map((name) => madeUpEntry(name));
  const plain = {
    connectionId: '',
    basePath: '',
    contentType: 'video',
    collectionId: null,
  } as const;
  // `more` comes last and wins over the defaults, and even over `source` and `entries`.
  return { source, entries, ...plain, ...more };
}
