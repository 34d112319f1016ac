import { appFolders, type Folders } from '../folders';
import { onlineSubtitles } from './online-subtitles';
import { phoneFolder, phoneSubtitles } from './phone-subtitles';
import type { Ask, MediaMap } from './playback';
import { type AddressOf, sourceSubtitles } from './source-subtitles';
import type { SubtitleFile, SubtitleOffer } from './subtitles';

interface SubtitleHabits {
  /** Takes any subtitle of the film's folder, and for a film one from the net. */
  readonly looksFurther: boolean;
  readonly folders: Pick<Folders, 'real'>;
  /** Adds what must be sent along to read a file of the film's source. */
  readonly addressOf: AddressOf;
}

/** The subtitles of a library file: beside it, on the phone, and those that others have given. */
export function librarySubtitles(media: MediaMap, ask: Ask, habits: SubtitleHabits): SubtitleOffer {
  const { folders, looksFurther, addressOf } = habits;
  const { shelf, match, share } = onlineSubtitles(media, ask);
  const { beside, own } =
    media.scraperType === 'local'
      ? phoneSubtitles(folders, String(media.thirdPartId), share)
      : sourceSubtitles(media, ask, addressOf);

  async function find(): Promise<SubtitleFile | null> {
    const files = (await beside.list()).flatMap((entry) => ('list' in entry ? [] : entry));
    if (media.mediaType !== 'tv') return files[0] ?? match();
    return files.find(({ name }) => episodeIn(name) === media.episode) ?? null;
  }

  const phone = phoneFolder(folders, appFolders.storage, { name: '手机里的字幕', share });
  return { own, places: [beside, shelf, phone], find: looksFurther ? find : undefined };
}

/** "S01E02", "EP02", "第2集". */
function episodeIn(name: string): number | null {
  const [, latin, chinese] = /(?:e|ep)(\d{1,3})(?!\d)|第(\d{1,3})[集话]/i.exec(name) ?? [];
  return latin || chinese ? Number(latin ?? chinese) : null;
}
