import type { ZelMediaDetailInfo } from '../database/zel-media-detail-info';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { sideways } from '../ui/sideways';
import pageStyles from './media-detail-page.module.css';
import styles from './media-info-cards.module.css';
import { describeStreams } from './stream-cards';

/** What is in the file: a card for the picture, each sound track and each subtitle. */
export const MediaInfoCards = ({ info }: { info: ZelMediaDetailInfo | null }) => {
  const cards = info ? describeStreams(info) : [];
  // The player may find a file and nothing in it.
  if (cards.length === 0) return null;
  return (
    <section className={pageStyles.section}>
      <h2>媒体信息</h2>
      <div className={`${pageStyles.row} ${styles.cards}`} {...sideways}>
        {cards.map(({ icon, title, lines }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two sound tracks may be alike in everything
          <div key={index} className={styles.card}>
            <h3>
              <AssetPicture name={icon} size={20} />
              {title}
            </h3>
            {lines.map(([label, value]) => (
              <p key={label}>
                {label}: <span>{value ?? '未知'}</span>
              </p>
            ))}
          </div>
        ))}
      </div>
    </section>
  );
};
