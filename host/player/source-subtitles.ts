/*
 * Turns the folder listings that the app gives through `ask` into places and files for the
 * subtitle menu. Building the offer asks nothing: a folder is read when its `list` or `own` is
 * called, and a file's address is looked up when its `address` is called. Subfolders lead back
 * into the same reading, so the user can go down as deep as the folders do.
 */
import { posix } from 'node:path';
import { readTexts } from './app-answers';
import type { MediaAddress } from './media-source';
import { namedLike } from './phone-subtitles';
import type { Ask, MediaMap } from './playback';
import type { SubtitleFile, SubtitlePlace } from './subtitles';

export type AddressOf = (file: MediaMap, url: string) => Promise<MediaAddress>;

/** The subtitles that lie on the source of a film; the app reads its folders. */
export function sourceSubtitles(media: MediaMap, ask: Ask, addressOf: AddressOf) {
  const id = String(media.thirdPartId ?? '');
  // Without a path the app finds the folder of the film.
  const folderId = id.includes('/') ? posix.dirname(id) : '';

  function question(thirdPartId: string): MediaMap {
    const { scraperType, connectionId, path: scraperPath } = media;
    // `scraperThirdPartId` stays the id of the film in each question; only `thirdPartId` changes
    // with the folder or file that is asked about.
    return { scraperType, connectionId, scraperPath, scraperThirdPartId: id, thirdPartId };
  }

  async function read(thirdPartId: string) {
    const found = readTexts(await ask('getExternalSubFileList', question(thirdPartId)));
    const entries = found.map((entry): SubtitleFile | SubtitlePlace => {
      const [name, entryId] = [String(entry.fileName), String(entry.thirdPartId)];
      return entry.isDir ? folder(name, entryId) : { name, address: () => find(entryId) };
    });
    // The film's name comes with the entries, so an empty folder yields none.
    return { entries, filmName: String(found[0]?.videoBaseName ?? '') };
  }

  function folder(name: string, thirdPartId: string): SubtitlePlace {
    return { name, list: async () => (await read(thirdPartId)).entries };
  }

  async function find(fileId: string): Promise<MediaAddress | null> {
    const url = await ask('getExternalSubFilePath', question(fileId));
    // Null lets the menu report a missing file instead of reading a useless address.
    if (typeof url !== 'string' || url === '') return null;
    return addressOf({ ...media, thirdPartId: fileId }, url);
  }

  return {
    beside: folder('影片所在文件夹', folderId),
    own: async () => {
      const { entries, filmName } = await read(folderId);
      return namedLike(entries, filmName);
    },
  };
}
