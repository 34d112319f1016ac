/*
 * Opens a sheet with the tags of one song and below them the probe's report, split into headings
 * and pairs of key and value. The caller hands over the report that it has already, and the sheet
 * asks the player for a new one when it opens. Until that answer comes the earlier report is
 * shown, and a spinner appears only when there is none.
 */
import { useEffect, useState } from 'react';
import Close from '~icons/ic/round-close';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { VelmoraPlayer } from '../../player/velmora-player';
import { showSheet } from '../../ui/dialogs/show-sheet';
import { Spinner } from '../../ui/spinner';
import { readMediaReport } from './media-report';
import styles from './music-detail-sheet.module.css';

interface MusicDetails {
  track: ScraperMusicEntity;
  /**
   * When it is empty, the sheet says that the source is unknown.
   */
  playlistName: string;
  /** What the probe has told already. */
  rawInform: string;
}

/** The song's tags, its file, and all that the probe tells of it. */
export function showMusicDetails(
  details: MusicDetails,
  player: Pick<VelmoraPlayer, 'parseMusic'>,
): void {
  void showSheet((close) => <MusicDetailSheet {...{ details, player, close }} />);
}

interface MusicDetailSheetProps {
  details: MusicDetails;
  player: Pick<VelmoraPlayer, 'parseMusic'>;
  close: () => void;
}

function MusicDetailSheet({ details, player, close }: MusicDetailSheetProps) {
  const { track, playlistName } = details;
  // Null means that the probe has not answered yet, an empty text that it had nothing to tell. The
  // spinner depends on this difference.
  const [report, setReport] = useState<string | null>(null);
  // The probe is asked again only for another player or another track object, not at each drawing.
  useEffect(() => {
    // It answers null when it cannot tell, and never fails.
    void player.parseMusic(track).then((found) => setReport(found?.rawInform ?? ''));
  }, [player, track]);

  // A fresh report replaces the earlier one as a whole. A blank one does not count, so a failed
  // probe never wipes out what was already on the screen.
  const lines = readMediaReport(report?.trim() || details.rawInform);
  // Both conditions are needed: with an earlier report the sheet is filled from the start, and
  // after an empty answer the note about missing information takes the place of the spinner.
  const isLoading = report === null && lines.length === 0;
  return (
    <section className={styles.sheet}>
      <header className={styles.header}>
        <h2>音乐详情</h2>
        <button type="button" aria-label="关闭" onClick={close}>
          <Close />
        </button>
      </header>
      {isLoading ? (
        <div className={styles.loading}>
          <Spinner />
        </div>
      ) : (
        <div className={styles.body}>
          <Row label="歌曲" value={track.title?.trim() || '未知歌曲'} />
          <Row label="歌手" value={track.artist?.trim() || '未知歌手'} />
          <Row label="专辑" value={track.album?.trim() || '未知专辑'} />
          <Row label="播放列表" value={playlistName || '未知来源'} />
          <Row label="路径" value={track.path} isLong />
          <hr />
          {lines.length === 0 && <p className={styles.none}>暂无媒体解析信息</p>}
          {lines.map(({ heading, key, value }, index) =>
            heading ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: keys repeat, and no line moves
              <h3 key={index}>{heading}</h3>
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: as above
              <p key={index} className={styles.line}>
                <span>{key}</span>
                <span>{value}</span>
              </p>
            ),
          )}
        </div>
      )}
      <i className={styles.handle} />
    </section>
  );
}

/**
 * Without isLong the attribute is left out altogether, so a style can select the long rows by its
 * presence.
 */
const Row = ({ label, value, isLong }: { label: string; value: string; isLong?: boolean }) => (
  <p className={styles.row} data-long={isLong}>
    <span>{label}</span>
    <span>{value}</span>
  </p>
);
