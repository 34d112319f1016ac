/*
 * Tells the player in which qualities a film can be had. A finished download comes before the
 * film's source. For a source with `can.separateStreams`, the file's own address and its smaller
 * versions are separate questions: `getPlayUrlInfo` answers with what is needed to begin, and
 * `delayInitAllPlayUrlInfo` fetches the rest later. Both give JSON text, or "" where nothing is
 * found.
 */
import { required, text } from '../base/json-readers';
import { logcate } from '../host/log';
import { ORIGIN } from '../sources/definitions';
import type { FileStream, FileStreams, SourceDriver } from '../sources/source-driver';
import type { GlobalSettings } from './global-settings';
import { type MediaMap, parseScraperMedia } from './media-map';
import type { PlayAddresses } from './play-address';
import { type PlayerServices, playerChannel } from './player-services';
import { tellFailure } from './tell-failure';

/** The qualities of a film as the host's player wants to hear of them. */
interface PlayUrlInfo {
  readonly fileName?: string | null;
  readonly multiTrackList?: readonly { title: string | null }[] | null;
  readonly videoUrl?: readonly object[] | null;
  readonly downloadUrl?: string | null;
}

/** Offers a film in several qualities, where its source has them. */
export function playUrlInfos(
  services: Pick<PlayerServices, 'host' | 'findSource'>,
  addresses: Pick<PlayAddresses, 'getLocalDownloadPath'>,
  settings: Pick<GlobalSettings, 'isDefinitionOriginFirst'>,
) {
  /** JSON of a `PlayUrlInfo`, or "" when there is nothing to play. */
  async function getPlayUrlInfo(map: MediaMap): Promise<string> {
    const downloadUrl = await addresses.getLocalDownloadPath(map);
    if (downloadUrl) return infoText({ downloadUrl });
    return tellFailure(async () => {
      const source = sourceOf(map);
      const info = source && (await findInfo(source, map));
      return info ? infoText(info) : '';
    });
  }

  async function findInfo(source: SourceDriver, map: MediaMap): Promise<PlayUrlInfo | null> {
    const file = parseScraperMedia(map);
    // The host is asked for the preferred quality only if the source has separate streams; for
    // others `&&` stops before the call.
    const wantsFile =
      source.can.separateStreams && (await defaultDefinition(source.type)) === ORIGIN;
    if (!source.streams || wantsFile) return fileAlone(source, map);
    const found = await source.streams(file);
    // Such a source tells everything in one answer, so nothing is left for later.
    if (!source.can.separateStreams) return found && toInfo(found);
    // Without smaller versions there is no choice to offer, and the file's own address is asked
    // for instead.
    if (!found?.smaller?.length) return fileAlone(source, map);
    // A setting that cannot be read counts as "file first".
    const isFileFirst = await settings.isDefinitionOriginFirst().catch(() => true);
    // `downloadUrl` must come after the spread, as it replaces the `url` that `toInfo` put there.
    // Null leaves the file's address to a later question with `initDownloadUrl`.
    return { ...toInfo(found), downloadUrl: isFileFirst ? await source.playAddress(file) : null };
  }

  // Null and "" both become null here, which `getPlayUrlInfo` turns into "".
  async function fileAlone(source: SourceDriver, map: MediaMap): Promise<PlayUrlInfo | null> {
    const downloadUrl = await source.playAddress(parseScraperMedia(map));
    return downloadUrl ? { downloadUrl } : null;
  }

  /**
   * What `getPlayUrlInfo` has left out, asked for while the film runs: the address of the file itself,
   * or its smaller versions.
   */
  async function delayInitAllPlayUrlInfo(map: MediaMap): Promise<string> {
    const source = sourceOf(map);
    const { thirdPartId, initDownloadUrl } = map;
    if (!source?.can.separateStreams || typeof thirdPartId !== 'string') return '';
    return tellFailure(async () => {
      // The map is not parsed here: the source gets an empty path and has to find the file by
      // `thirdPartId` alone.
      const file = { path: '', connectionId: null, thirdPartId };
      if (initDownloadUrl === true)
        return infoText({ downloadUrl: await source.playAddress(file) });
      const found = await source.streams?.(file);
      return found ? infoText(toInfo(found)) : '';
    });
  }

  /** Which quality the user prefers in the player. */
  async function defaultDefinition(scraperType: string): Promise<number> {
    const channel = playerChannel(services);
    // The host answers with text, and the number is needed because `findInfo` compares it with
    // `ORIGIN` by `===`.
    return Number(required(text)(await channel.invoke('getDefDefinition', { scraperType })));
  }

  function sourceOf({ scraperType }: MediaMap): SourceDriver | null {
    if (scraperType === null) logcate('Warning: scraperType exists but is null');
    return services.findSource(typeof scraperType === 'string' ? scraperType : null);
  }

  return { getPlayUrlInfo, delayInitAllPlayUrlInfo };
}

function toInfo({ url, smaller, fileName, tracks }: FileStreams): PlayUrlInfo {
  return {
    fileName,
    multiTrackList: tracks?.map((title) => ({ title })),
    videoUrl: smaller?.map(toStreamInfo),
    downloadUrl: url,
  };
}

function toStreamInfo({ url, height, width, definition, title, otherDefinition }: FileStream) {
  return { url, height, width, definition, title, definition_n: otherDefinition ?? null };
}

/**
 * The defaults turn undefined into null, since `JSON.stringify` would drop undefined keys. So `{
 * downloadUrl: '/a.mkv' }` becomes a text with all four keys, the other three null.
 */
function infoText(info: PlayUrlInfo): string {
  const { fileName = null, multiTrackList = null, videoUrl = null, downloadUrl = null } = info;
  return JSON.stringify({ fileName, multiTrackList, videoUrl, downloadUrl });
}
