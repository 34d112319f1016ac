import { inTime } from '../base/in-time';
import { errorText, maskSecrets } from '../base/mask-secrets';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { logcatd, logcate } from '../host/log';
import { type AskOptions, type SourceDriver, SourceError } from '../sources/source-driver';
import { finishedDownload } from './finished-download';
import { type MediaMap, parseScraperMedia } from './media-map';
import type { PlayerServices } from './player-services';
import { tellFailure } from './tell-failure';

/** The file is gone for good, or there is no way to it now; the reason is fit for a toast. */
export type SongAddress =
  { readonly url: string } | { readonly isGone: boolean; readonly reason: string };

/** What a song lacks that has no address. */
const UNREADABLE = '无法读取文件，请检查网络';

/** Failures that say nothing about the file. */
const away: readonly SourceError['kind'][] = ['signedOut', 'busy'];

/** How long a source may take to say whether a file is gone, in milliseconds. */
const PATIENCE = 5000;
/** Between the two questions for a song, in milliseconds. */
const LASTING = 10_000;

/** Where the host's player and its probe find a file of the library. */
export function playAddresses({ host, repository, findSource }: PlayerServices) {
  /** What was found for a song's probe, until its player takes it. */
  let probed: { path: unknown; at: number; address: Promise<string | null> } | null = null;

  /**
   * A finished download, else what the file's source says: "" and null both mean that there is no
   * address, and both reach the host as they are.
   */
  async function findAddress(map: MediaMap): Promise<string | null> {
    const ahead = probed;
    probed = null;
    const isAhead = ahead?.path === map.path && performance.now() - ahead!.at < LASTING;
    return isAhead ? ahead!.address : ask(map);
  }

  /** For the tags of a song. Who plays it next asks for its address, too, and gets the same one. */
  function findProbedAddress(map: MediaMap, options?: AskOptions): Promise<string | null> {
    const address = ask(map, options);
    if (options?.purpose !== 'scan') probed = { path: map.path, at: performance.now(), address };
    return address;
  }

  async function ask(map: MediaMap, options?: AskOptions): Promise<string | null> {
    const downloaded = await getLocalDownloadPath(map);
    if (downloaded) return downloaded;
    const source = sourceOf(map);
    return source ? source.playAddress(parseScraperMedia(map), options) : '';
  }

  /** What must be sent along to read the file there, as JSON text; "" where there is nothing. */
  async function findHeaders(map: MediaMap, address: string): Promise<string> {
    const headers = address.startsWith('/')
      ? null
      : sourceOf(map)?.headers?.(parseScraperMedia(map));
    return headers ? JSON.stringify(await headers) : '';
  }

  /** The same for what the user has asked to see: he hears why there is no address. */
  function getPlayUrl(map: MediaMap): Promise<string | null> {
    return tellFailure(() => findAddress(map));
  }

  /** The file that a finished download of this item left on the phone. */
  async function getLocalDownloadPath(map: MediaMap): Promise<string | null> {
    try {
      const task = await finishedDownload(map, repository);
      if (!task?.localPath) return null;
      const exists = await host.files.exists(task.localPath);
      logcatd(
        exists
          ? `优先播放本地下载文件: ${task.localPath}`
          : `本地下载文件不存在，回退在线播放: ${task.localPath}`,
      );
      return exists ? task.localPath : null;
    } catch (error) {
      logcate(`_getLocalDownloadPath error: ${errorText(error)}`);
      return null;
    }
  }

  /** The login that a server wants besides the address, as JSON text; "" where there is none. */
  async function getDeviceConnection(map: MediaMap): Promise<string> {
    const source = sourceOf(map);
    if (!source?.playLogin) return '';
    const login = await source.playLogin(parseScraperMedia(map));
    if (!login) return '';
    const { username, password } = login;
    return JSON.stringify({ username, password });
  }

  function sourceOf(map: MediaMap): SourceDriver | null {
    if (!('scraperType' in map)) return null;
    if (map.scraperType === null) logcate('Warning: scraperType exists but is null');
    return findSource(typeof map.scraperType === 'string' ? map.scraperType : null);
  }

  /** Where a song can be played now, or why it cannot; never fails. */
  async function getMusicPlayUrl(music: ScraperMusicEntity): Promise<SongAddress> {
    const map = musicMap(music);
    let failure = new SourceError('refused', UNREADABLE);
    try {
      const url = await findAddress(map);
      if (url) return { url };
    } catch (error) {
      logcate(`getMusicPlayUrl error: ${errorText(error)}`);
      failure = error instanceof SourceError ? error : new SourceError('unreachable', UNREADABLE);
    }
    // Its text is the network's own, in English.
    if (failure.kind === 'unreachable') return { isGone: false, reason: UNREADABLE };
    const isGone = !away.includes(failure.kind) && (await isFileGone(map));
    return { isGone, reason: isGone ? '文件不存在' : maskSecrets(failure.message) };
  }

  /** Only a source that is there can say so, and nobody waits long for it. */
  function isFileGone(map: MediaMap): Promise<boolean> {
    const source = sourceOf(map);
    const file = parseScraperMedia(map);
    const ask = async () =>
      source !== null &&
      (await source.isGone(file)) &&
      ((await source.isConnected?.(file.connectionId ?? '')) ?? true);
    return inTime(
      ask().catch(() => false),
      PATIENCE,
      false,
    );
  }

  /** What the host sends along when it reads a song there, as JSON text; "" for nothing. */
  function getMusicHeaders(music: ScraperMusicEntity, address: string): Promise<string> {
    return findHeaders(musicMap(music), address);
  }

  return {
    findAddress,
    findProbedAddress,
    findHeaders,
    getPlayUrl,
    getLocalDownloadPath,
    getDeviceConnection,
    getMusicPlayUrl,
    getMusicHeaders,
  };
}

export type PlayAddresses = ReturnType<typeof playAddresses>;

/** A song as the player is told of it. */
export function musicMap(music: ScraperMusicEntity): MediaMap {
  const { path, title, scraperType, connectionId, thirdPartId } = music;
  return ScraperMediaEntity.toMap(
    ScraperMediaEntity.create({
      path,
      title,
      scraperType,
      connectionId,
      thirdPartId,
      thirdParentId: thirdPartId,
    }),
  );
}
