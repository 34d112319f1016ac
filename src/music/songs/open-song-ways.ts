/*
 * Leads from a song to the page of its album or artist, or shows a toast if the song names none.
 * Songs of the queue that share the name go along to the page.
 */
import { appRouter } from '../../app/navigator';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicAlbumDetailRoute, MusicArtistDetailRoute } from '../../routes/music-routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';

type Songs = readonly ScraperMusicEntity[];

/** Opens the song's album; with a queue the album shows what of it stands there. */
export function openAlbumOf(song: ScraperMusicEntity, queue: Songs = []): void {
  const album = song.album?.trim();
  const artist = song.artist?.trim() || null;
  const tracks = sameIn(queue, 'album', album);
  if (album) void appRouter.push(MusicAlbumDetailRoute({ album, artist, tracks }));
  else dialogHost.showToast('暂无专辑信息');
}

export function openArtistOf(song: ScraperMusicEntity, queue: Songs = []): void {
  const artist = song.artist?.trim();
  const tracks = sameIn(queue, 'artist', artist);
  if (artist) void appRouter.push(MusicArtistDetailRoute({ artist, tracks }));
  else dialogHost.showToast('暂无歌手信息');
}

/**
 * Compares trimmed names but minds capitals: "Blue " matches "Blue", "blue" does not. No match
 * gives null instead of an empty list, which is also the result for the default queue.
 */
function sameIn(songs: Songs, field: 'album' | 'artist', name: string | undefined): Songs | null {
  const same = songs.filter((song) => song[field]?.trim() === name);
  return same.length > 0 ? same : null;
}
