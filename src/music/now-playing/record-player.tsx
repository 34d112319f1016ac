/*
 * Draws the record with the song's cover in its middle and the arm above it, from three values of
 * the player's state. Turning is left to the styles, which see the playing state as an attribute.
 */
import { observer } from 'mobx-react-lite';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { Spinner } from '../../ui/spinner';
import type { MusicPlaybackController } from '../playback/music-playback-controller';
import { SongCover } from '../songs/song-cover-picture';
import styles from './record-player.module.css';

/** A record that turns while the song plays, with the arm on it. */
export const RecordPlayer = observer(({ player }: { player: MusicPlaybackController }) => {
  const { playing, preparing, coverUrl } = player.state;
  // The attribute is missing, not "false", while nothing plays. The spinner waits for a song that
  // is preparing and silent.
  return (
    <div className={styles.player} data-playing={playing || undefined}>
      <div className={styles.disc}>
        <AssetPicture name="assets/images/orx/music_back.png" size={258} />
        <SongCover cover={coverUrl ?? ''} size={142} borderRadius="50%" />
      </div>
      {preparing && !playing && (
        <div className={styles.busy}>
          <Spinner size={36} />
        </div>
      )}
      <AssetPicture name="assets/images/orx/music_point.png" size={118} className={styles.arm} />
    </div>
  );
});
