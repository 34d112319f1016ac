/*
 * Opens a menu whose single entry gives a song a heart or takes it away, then tells the outcome.
 * The label comes from the hearts held in memory, the toast from what the repository answers after
 * the change.
 */
import { errorText } from '../../base/mask-secrets';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { ActionMenu } from '../../ui/dialogs/action-menu';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { showMenu } from '../../ui/dialogs/show-menu';
import type { MusicFavorites } from './music-favorites';

/** All that the pages of albums and artists offer for one song. */
export async function openHeartMenu(
  button: HTMLElement,
  { path }: ScraperMusicEntity,
  favorites: MusicFavorites,
): Promise<void> {
  const icon = favorites.has(path) ? 'orx/ic_like' : 'ic_like_line';
  const label = favorites.has(path) ? '取消收藏' : '收藏';
  const options = [{ key: 'heart', label, icon: `assets/images/${icon}.png` }] as const;
  const key = await showMenu<'heart'>(button, 'below', (close) => (
    <ActionMenu options={options} close={close} />
  ));
  // Closed without a choice: nothing changes and no toast appears.
  if (!key) return;
  try {
    tellHeart(await favorites.toggle(path));
  } catch (error) {
    dialogHost.showToast(`操作失败: ${errorText(error)}`, 'warning');
  }
}

/** What has become of a song's heart, as `MusicFavorites` answers it. */
export function tellHeart(isFavorite: boolean | null): void {
  // Null has to be tested first, or it would pass for false and announce a heart as removed.
  if (isFavorite === null) dialogHost.showToast('歌曲已不在音乐库中', 'warning');
  else dialogHost.showToast(isFavorite ? '已收藏' : '已取消收藏');
}
