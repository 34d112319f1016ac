import { checkSuccess, Refusal } from '../../backend/envelope';
import type {
  MusicCollectionRelateMediaVo,
  UserMusicCollectionDetailVo,
} from '../../backend/music-collections';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { errorText } from '../../base/mask-secrets';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { MusicStore } from '../songs/music-store';

/** The user's playlists in his order, without those that he has switched off. */
export async function readPlaylists(
  api: Pick<VelmoraApiService, 'getMusicCollectionList'>,
): Promise<UserMusicCollectionDetailVo[]> {
  const { data: answer } = await api.getMusicCollectionList();
  checkSuccess(answer, '加载歌单失败');
  const shown = (answer.data ?? []).filter(({ status }) => status === 1);
  return shown.sort((one, other) => (one.sort ?? 0) - (other.sort ?? 0));
}

/** All that a playlist names, songs that are not on this phone included. */
export async function readEntries(
  api: Pick<VelmoraApiService, 'getMusicCollectionPage'>,
  collectionId: number,
): Promise<MusicCollectionRelateMediaVo[]> {
  const entries: MusicCollectionRelateMediaVo[] = [];
  for (let page = 1, pages = 1; page <= pages; page++) {
    const { data: answer } = await api.getMusicCollectionPage({ collectionId, page });
    checkSuccess(answer, '加载歌单失败');
    entries.push(...(answer.data?.records ?? []));
    pages = answer.data?.pages ?? page;
  }
  return entries;
}

/** Those of the entries that can be played here, in their order. */
export function songsOf(
  entries: readonly MusicCollectionRelateMediaVo[],
  store: Pick<MusicStore, 'find'>,
): ScraperMusicEntity[] {
  return entries.flatMap(({ path }) => (path && store.find(path)) || []);
}

/** A song may stand in a playlist more than once. */
export function entriesOf(
  entries: readonly MusicCollectionRelateMediaVo[],
  path: string,
): MusicCollectionRelateMediaVo[] {
  return entries.filter((entry) => entry.path === path);
}

export function toastFailure(reason: unknown): void {
  const text = reason instanceof Refusal ? reason.message : `加载歌单失败: ${errorText(reason)}`;
  dialogHost.showToast(text, 'warning');
}
