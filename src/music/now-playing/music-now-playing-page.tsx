/*
 * Lays out the page of the song that plays and connects its buttons with the shared playback
 * controller. Opening the page hands that controller to the view and, without holding up the
 * drawing, resumes a paused song. The parts that show changing values observe the controller
 * themselves, while the row of ways reads it only when a button is tapped. Editing, details, album
 * and artist all start from the current song and do nothing when there is none.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import Back from '~icons/ic/round-arrow-back-ios-new';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { VelmoraPlayer } from '../../player/velmora-player';
import { MusicNowPlayingRoute, SpectrumShowRoute, VuShowRoute } from '../../routes/music-routes';
import { EditMusicRoute } from '../../routes/routes';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { MusicPlaybackController } from '../playback/music-playback-controller';
import { showMusicPlaylistDialog } from '../queue/music-playlist-dialog';
import { openAlbumOf, openArtistOf } from '../songs/open-song-ways';
import { Lyrics } from './lyrics-view';
import { summaryOf } from './media-report';
import { showMusicDetails } from './music-detail-sheet';
import styles from './music-now-playing-page.module.css';
import { RecordPlayer } from './record-player';
import { IconButton, SongControls } from './song-controls';
import { SongProgress } from './song-progress';

interface PlayerProps {
  player: MusicPlaybackController;
}

const MusicNowPlayingView = ({ state: player }: { state: MusicPlaybackController }) => {
  // Switches between the record with its lyrics and the lyrics alone; a tap beside the lines turns
  // it over. It belongs to the view, so each opening begins with the record.
  const [isReading, setReading] = useState(false);
  // The changing key mounts the middle part anew at each switch. The lyrics thus forget the last
  // touch and centre their line in the new height at once, instead of at the next line.
  return (
    <div className={styles.page}>
      <Background player={player} />
      <TopBar player={player} />
      <div className={styles.middle} key={String(isReading)}>
        {!isReading && <RecordPlayer player={player} />}
        <Lyrics player={player} onTap={() => setReading(!isReading)} />
      </div>
      <SongProgress player={player} />
      <SongControls player={player} />
      <Ways player={player} />
    </div>
  );
};

/** The cover fills the page, blurred; without one the page has a colour of its own. */
const Background = observer(({ player }: PlayerProps) => {
  // Only web addresses are drawn here. An empty cover, or one of another kind, leaves the plain
  // background.
  const { coverUrl } = player.state;
  return (
    <div className={styles.background}>
      {/^http/i.test(coverUrl ?? '') && (
        <CachedImageWidget imageUrl={coverUrl} placeholderView={<i />} errorView={<i />} />
      )}
    </div>
  );
});

const TopBar = observer(({ player }: PlayerProps) => {
  const { title, artist, rawInform, preparing, playing } = player.state;
  // Built from the probe's text at each drawing, for instance "FLAC | 900 kb/s | 44.1 kHz". While
  // it is empty, the loading text appears only if the song is being prepared and does not sound
  // yet.
  const summary = summaryOf(rawInform ?? '');
  return (
    <header className={styles.top}>
      <button type="button" aria-label="返回" onClick={() => appRouter.pop()}>
        <Back />
      </button>
      <div className={styles.names}>
        <h1>{[title?.trim() || '未知歌曲', artist?.trim()].filter(Boolean).join(' - ')}</h1>
        <p>{summary || (preparing && !playing ? '媒体信息加载中...' : '')}</p>
      </div>
      <IconButton label="修正信息" icon="ic_edit" onTap={() => inBackground(edit(player))} />
    </header>
  );
});

/** Whoever has corrected the song sees it at once. */
async function edit(player: MusicPlaybackController): Promise<void> {
  // The song is taken before the edit page opens, so that page keeps editing it even if the player
  // moves on meanwhile.
  const { currentTrack } = player;
  if (!currentTrack) return;
  const result = await appRouter.push(EditMusicRoute({ musicEntity: currentTrack }));
  // A page that closes without a result changed nothing that needs to be read again.
  if (result !== undefined) await player.reloadCurrentTrackFromDatabase();
}

/**
 * This needs no observer: it reads nothing from the player while drawing, and each handler looks
 * up the current song at the tap.
 */
const Ways = ({ player }: PlayerProps) => (
  <nav className={styles.ways}>
    <IconButton label="专辑" icon="ic_almub" onTap={() => openWay(player, openAlbumOf)} />
    <IconButton label="歌手" icon="ic_singer" onTap={() => openWay(player, openArtistOf)} />
    <IconButton
      label="频谱"
      icon="ic_voice"
      onTap={() => void appRouter.push(SpectrumShowRoute())}
    />
    <IconButton label="电平表" icon="ic_VU" onTap={() => void appRouter.push(VuShowRoute())} />
    <IconButton label="音乐详情" icon="ic_info" onTap={() => openDetails(player)} />
    <IconButton
      label="播放列表"
      icon="ic_list"
      onTap={() => inBackground(showMusicPlaylistDialog())}
    />
  </nav>
);

/**
 * Hands over the current song together with the queue it plays in. The parameters are unpacked
 * when the button is tapped, so both belong to that moment.
 */
function openWay(
  { currentTrack, state }: MusicPlaybackController,
  open: (song: ScraperMusicEntity, queue: readonly ScraperMusicEntity[]) => void,
): void {
  if (currentTrack) open(currentTrack, state.playlist);
}

/**
 * The details are plain values copied out of the state. An open sheet therefore stays with its
 * song when the next one begins.
 */
function openDetails({ currentTrack, state }: MusicPlaybackController): void {
  if (!currentTrack) return;
  const { playlistName, rawInform } = state;
  const details = { track: currentTrack, playlistName, rawInform: rawInform ?? '' };
  showMusicDetails(details, locator.get(VelmoraPlayer));
}

/** Opening the page goes on with a song that was paused. */
async function goOn(player: MusicPlaybackController, isOpen: () => boolean): Promise<void> {
  // The state is read only after this wait, because before it the controller may not know yet
  // whether something plays.
  await player.ensureInitialized();
  const { playing, preparing } = player.state;
  // The page may have been closed during the wait, and then nothing should start to sound. A song
  // that was just started from a list is already preparing or playing and is left alone.
  if (isOpen() && player.currentTrack && !playing && !preparing) await player.resume();
}

export const MusicNowPlayingPage = definePage(MusicNowPlayingRoute, {
  createState({ scope }) {
    const player = locator.get(MusicPlaybackController);
    // The scope is asked through a function because the answer counts after the wait, not now.
    inBackground(goOn(player, () => !scope.closed));
    return player;
  },
  view: MusicNowPlayingView,
  isDarkAtTop: () => true,
  hasControlsBelow: true,
});
