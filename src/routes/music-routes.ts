import { route } from '../app/route';
import type {
  UserMusicCollectionDetailVo,
  UserMusicCollectionVo,
} from '../backend/music-collections';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';

type Songs = readonly ScraperMusicEntity[];

interface SongListArgs {
  /** Only songs of this kind of source, and of this connection. */
  scraperType: string | null;
  connectionId: string | null;
  title: string | null;
}

/** The pages of the music library. The mini player knows them by these names. */
export const MusicAddRoute = route('music_add');
export const MusicLibraryRoute = route<SongListArgs, void, Partial<SongListArgs>>('music_library', {
  scraperType: null,
  connectionId: null,
  title: null,
});
export const MusicFavoriteRoute = route('music_favorite');
export const MusicHistoryRoute = route('music_history');
export const MusicAlbumListRoute = route('music_album_list');
export const MusicArtistListRoute = route('music_artist_list');
export const MusicAlbumDetailRoute = route<
  { album: string; artist: string | null; tracks: Songs | null },
  void,
  { album: string; artist?: string | null; tracks?: Songs | null }
>('music_album_detail', { artist: null, tracks: null });
/** Closed with true after the artist was deleted. */
export const MusicArtistDetailRoute = route<
  { artist: string; tracks: Songs | null },
  true,
  { artist: string; tracks?: Songs | null }
>('music_artist_detail', { tracks: null });
/** With songs: the playlists to which they can be added; closed with true when they were. */
export const MusicPlaylistRoute = route<
  { addTracks: Songs | null },
  true,
  { addTracks?: Songs | null }
>('music_playlist', { addTracks: null });
export const MusicPlaylistDetailRoute = route<{ collection: UserMusicCollectionDetailVo }>(
  'music_playlist_detail',
);

/** Closed with all of them in their new order. */
export const EditMusicOrderRoute = route<
  { collections: UserMusicCollectionDetailVo[] },
  UserMusicCollectionVo[]
>('music_playlist_order');

/** What shows the song that plays; the mini player stays away. */
export const MusicNowPlayingRoute = route('music_now_playing');
export const SpectrumShowRoute = route('spectrum_show');
export const VuShowRoute = route('vu_show');
