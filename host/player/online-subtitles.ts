/*
 * Turns the app's answers about subtitles on the net into entries for a list, one best match, and
 * a way to upload. A search brings descriptions only; the address of a hit is asked for when
 * somebody calls its `address`.
 */
import { readText, readTexts } from './app-answers';
import type { MediaAddress } from './media-source';
import type { Ask, MediaMap } from './playback';
import type { SubtitleFile, SubtitlePlace } from './subtitles';

const languages: Readonly<Record<string, string>> = { zh: '中文', en: '英文' };

/** The subtitles that other people have given; the app asks for them. */
export function onlineSubtitles(media: MediaMap, ask: Ask) {
  // An episode is searched for by `name`; if that is missing or empty, `title` serves as for a
  // film.
  const name = (media.mediaType === 'tv' && media.name) || media.title;

  async function addressFrom(method: string, wanted: MediaMap): Promise<MediaAddress | null> {
    const { url } = readText(await ask(method, wanted));
    return typeof url === 'string' && url !== '' ? { url } : null;
  }

  function toFile(hit: Record<string, unknown>): SubtitleFile {
    const { subtitleId, fileId, source, language, format } = hit;
    // The hit's ids come last, so they win over fields of the same name in `media`.
    const wanted = { ...media, mediaName: name, subtitleId, fileId, source };
    // 'zh' with 'srt' gives "中文 · SRT"; an unknown language stays as it came, and missing parts
    // drop out.
    const about = [languages[String(language)] ?? language, String(format ?? '').toUpperCase()];
    return {
      name: String(hit.subtitleName ?? '字幕'),
      note: about.filter(Boolean).join(' · '),
      address: () => addressFrom('getOnlineSubtitleDetail', wanted),
    };
  }

  const shelf: SubtitlePlace = {
    name: '在线字幕',
    list: async () => readTexts(await ask('searchOnlineSubtitle', { ...media, name })).map(toFile),
  };

  return {
    shelf,
    /** The one that fits best, if there is any. */
    async match(): Promise<SubtitleFile | null> {
      const address = await addressFrom('matchOnlineSubtitle', media);
      // Already fetched, so using it asks nothing more.
      return address && { name: '自动匹配的在线字幕', address: async () => address };
    },
    /** Gives a file of the phone to the others, and says how that went. */
    async share(localFilePath: string): Promise<string> {
      const answer = readText(await ask('uploadLocalSubtitle', { ...media, localFilePath }));
      return String(answer.message || (answer.code === 200 ? '已上传' : '上传失败'));
    },
  };
}
