import { AssetPicture } from '../pictures/asset-picture';
import styles from './stream-cards.module.css';
import { TitleRow, TitleSection } from './title-page';

export interface StreamCard {
  readonly icon: string;
  readonly title: string;
  /** A value that nobody found is null. */
  readonly lines: readonly (readonly [label: string, value: string | null])[];
}

/** What is in the file: a card for the picture, each sound track and each subtitle. */
export const StreamCards = ({ cards }: { cards: readonly StreamCard[] }) =>
  // The player may find a file and nothing in it.
  cards.length > 0 && (
    <TitleSection title="媒体信息">
      <TitleRow className={styles.cards}>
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
      </TitleRow>
    </TitleSection>
  );
