import { orElse, record, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { lastSegment } from '../base/paths';
import { logcatd } from '../host/log';
import { readMediaPathKey } from '../sources/media-path-key';
import { type SourceDriver, type SourceEntry, SourceError } from '../sources/source-driver';
import { readWholeFolder } from '../sources/whole-folder';
import type { MediaMap } from './media-map';
import type { PlayerServices } from './player-services';
import { tellFailure } from './tell-failure';

const SUBTITLES = /\.(sub|ass|ssa|sup|smi|mks|idx|mpl|srt)$/i;
const VIDEOS = /\.(mp4|mkv|avi|mov|wmv|flv|m2ts|ts|webm|iso|rmvb|m4v|mpg|mpeg|vob)$/i;

const question = record({
  /** The folder to list, or the file to read; "" begins where the source begins. */
  thirdPartId: orElse(text, ''),
  /** The file that plays. */
  scraperThirdPartId: orElse(text, ''),
  scraperPath: text,
  path: text,
  connectionId: orElse(text, ''),
});

/** The subtitle files that lie on a film's source; the player walks through its folders. */
export function externalSubtitles({ findSource }: Pick<PlayerServices, 'findSource'>) {
  /** The folders and subtitles of one folder, a text of JSON for each; none when it cannot be read. */
  async function getExternalSubFileList(map: MediaMap): Promise<string[]> {
    const source = sourceOf(map);
    if (!source) return [];
    try {
      return await list(source, map);
    } catch (error) {
      logcatd(`getExternalSubFileList error: ${errorText(error)}`);
      return [];
    }
  }

  async function list(source: SourceDriver, map: MediaMap): Promise<string[]> {
    const { thirdPartId, scraperThirdPartId: playing } = question(map);
    const file = { ...placeOf(source, map), thirdPartId: playing };
    const folderId = thirdPartId || ((await source.folderOf?.(file)) ?? null);
    const folder = { ...file, thirdPartId: folderId };
    const entries = await readWholeFolder(source, folder, { purpose: 'browse' });
    const videoBaseName = baseNameOf(playing, entries);
    return entries
      .filter(({ isDirectory, name }) => isDirectory || SUBTITLES.test(name))
      .map(({ name: fileName, thirdPartId, isDirectory: isDir }) =>
        JSON.stringify({ fileName, thirdPartId, isDir, extType: source.type, videoBaseName }),
      );
  }

  /** Where a chosen file can be read. */
  async function getExternalSubFilePath(map: MediaMap): Promise<string | null> {
    const source = sourceOf(map);
    if (!source) return '';
    const { thirdPartId } = question(map);
    if (!thirdPartId) return null;
    const file = { ...placeOf(source, map), thirdPartId };
    const find = () => source.subtitleAddress?.(file) ?? source.playAddress(file);
    return tellFailure(() =>
      find().catch((error) => {
        // The player looks for subtitles by itself, too: only a file that is gone is worth a word.
        if (error instanceof SourceError && error.kind === 'missing') throw error;
        logcatd(`getExternalSubFilePath error: ${errorText(error)}`);
        return null;
      }),
    );
  }

  /** The phone's own files the player finds without help. */
  function sourceOf({ scraperType }: MediaMap): SourceDriver | null {
    return scraperType === 'local' ? null : findSource(text(scraperType));
  }

  return { getExternalSubFileList, getExternalSubFilePath };
}

function placeOf(source: SourceDriver, map: MediaMap): { path: string; connectionId: string } {
  const { scraperPath, path: otherPath, connectionId } = question(map);
  const path = scraperPath ?? otherPath ?? '';
  return {
    path,
    connectionId: connectionId || (readMediaPathKey(source, path)?.connectionId ?? ''),
  };
}

/** The name of the playing video without its ending; of a mere id its folder tells the name. */
function baseNameOf(id: string, entries: readonly SourceEntry[]): string | undefined {
  const inPath = lastSegment(id.split('/').findLast(Boolean) ?? '');
  const name =
    id.includes('/') && VIDEOS.test(inPath)
      ? inPath
      : entries.find(({ thirdPartId }) => id !== '' && thirdPartId === id)?.name;
  return name?.replace(/(.)\.[^.]*$/, '$1') || undefined;
}
