import { posix } from 'node:path';
import { isJsonObject } from '../../src/base/json';
import { appFolders, type Folders } from '../folders';
import type { MediaAddress } from './media-source';
import { namedLike, phoneFolder } from './phone-subtitles';
import type { SubtitleFile, SubtitleOffer, SubtitlePlace } from './subtitles';

type MediaMap = Readonly<Record<string, unknown>>;
type Ask = (method: string, args: unknown) => Promise<unknown>;

export interface SubtitleHabits {
  /** Takes any subtitle of the film's folder, and one from the net for a film. */
  readonly looksFurther: boolean;
  readonly folders: Pick<Folders, 'real'>;
  /** Where the app says that a file of the film's source can be read. */
  addressOf(file: MediaMap, url: string): Promise<MediaAddress>;
}

/** The subtitles of a library file: beside it, on the phone, and those that others have given. */
export function librarySubtitles(media: MediaMap, ask: Ask, habits: SubtitleHabits): SubtitleOffer {
  const { folders } = habits;
  const id = String(media.thirdPartId ?? '');
  const isOnPhone = media.scraperType === 'local';
  const toFile = (path: string): SubtitleFile => ({
    name: posix.basename(path),
    address: async () => ({ url: path }),
    share: () => shareFile(path),
  });
  // Without a path the app finds the folder of the film.
  const folderId = id.includes('/') ? posix.dirname(id) : '';
  const beside = isOnPhone
    ? phoneFolder(folders, posix.dirname(id), { name: '影片所在文件夹', toFile })
    : sourceFolder('影片所在文件夹', folderId);
  const online: SubtitlePlace = { name: '在线字幕', list: search };
  const phone = phoneFolder(folders, appFolders.storage, { name: '手机里的字幕', toFile });
  let baseName = isOnPhone ? withoutEnding(posix.basename(id)) : '';

  function sourceFolder(name: string, thirdPartId: string): SubtitlePlace {
    const list = async () => {
      const texts = await ask('getExternalSubFileList', question(thirdPartId));
      return readTexts(texts).map((entry) => {
        baseName ||= String(entry.videoBaseName ?? '');
        const [entryName, entryId] = [String(entry.fileName), String(entry.thirdPartId)];
        if (entry.isDir) return sourceFolder(entryName, entryId);
        return { name: entryName, address: () => sourceAddress(entryId) };
      });
    };
    return { name, list };
  }

  function question(thirdPartId: string): MediaMap {
    const { scraperType, connectionId, path: scraperPath } = media;
    return { scraperType, connectionId, scraperPath, scraperThirdPartId: id, thirdPartId };
  }

  async function sourceAddress(fileId: string): Promise<MediaAddress | null> {
    const url = await ask('getExternalSubFilePath', question(fileId));
    if (typeof url !== 'string' || url === '') return null;
    return habits.addressOf({ ...media, thirdPartId: fileId }, url);
  }

  async function search(): Promise<SubtitleFile[]> {
    const name = media.mediaType === 'tv' ? media.name || media.title : media.title;
    const found = readTexts(await ask('searchOnlineSubtitle', { ...media, name }));
    return found.map((hit) => ({
      name: String(hit.subtitleName ?? '字幕'),
      note: [
        languages[String(hit.language)] ?? hit.language,
        String(hit.format ?? '').toUpperCase(),
      ]
        .filter(Boolean)
        .join(' · '),
      address: () => {
        const { subtitleId, fileId, source } = hit;
        const wanted = { ...media, mediaName: name, subtitleId, fileId, source };
        return onlineAddress('getOnlineSubtitleDetail', wanted);
      },
    }));
  }

  async function onlineAddress(method: string, wanted: MediaMap): Promise<MediaAddress | null> {
    const { url } = readText(await ask(method, wanted));
    return typeof url === 'string' && url !== '' ? { url } : null;
  }

  async function shareFile(localFilePath: string): Promise<string> {
    const { code, message } = readText(
      await ask('uploadLocalSubtitle', { ...media, localFilePath }),
    );
    return String(message || (code === 200 ? '已上传' : '上传失败'));
  }

  async function find(): Promise<SubtitleFile | null> {
    if (!habits.looksFurther) return null;
    const files = (await beside.list()).filter((entry) => !('list' in entry)) as SubtitleFile[];
    if (media.mediaType === 'tv') {
      const isSame = ({ name }: SubtitleFile) => episodeIn(name) === media.episode;
      return files.find(isSame) ?? null;
    }
    if (files[0]) return files[0];
    const address = await onlineAddress('matchOnlineSubtitle', media);
    return address && { name: '自动匹配的在线字幕', address: async () => address };
  }

  return {
    own: async () => {
      const entries = await beside.list();
      return namedLike(entries, baseName);
    },
    places: [beside, online, phone],
    find,
  };
}

const languages: Readonly<Record<string, string>> = { zh: '中文', en: '英文' };

function withoutEnding(name: string): string {
  return name.replace(/(.)\.[^.]*$/, '$1');
}

/** "S01E02", "EP02", "第2集". */
function episodeIn(name: string): number | null {
  const [, latin, chinese] = /(?:e|ep)(\d{1,3})(?!\d)|第(\d{1,3})[集话]/i.exec(name) ?? [];
  return latin || chinese ? Number(latin ?? chinese) : null;
}

function readTexts(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.map(readText) : [];
}

function readText(value: unknown): Record<string, unknown> {
  const read: unknown = typeof value === 'string' && value ? JSON.parse(value) : null;
  return isJsonObject(read) ? read : {};
}
