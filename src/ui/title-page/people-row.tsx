/*
 * Draws a titled row of round portraits, each with a name and a role, in the order the list has
 * them. An empty list yields false, which React draws as nothing, so the heading disappears along
 * with the row.
 */
import type { Picture } from '../cards/card';
import { CachedImageWidget } from '../pictures/cached-image-widget';
import styles from './people-row.module.css';
import { TitleRow, TitleSection } from './title-page';

/**
 * One entry is one card. The same human being may appear in several entries, so neither name nor
 * picture identifies a card.
 */
export interface Person {
  /**
   * With null the line stays empty, while the role is still shown.
   */
  readonly name: string | null;
  readonly role: string;
  /**
   * Its url, fallback and headers go to the image widget, along with a default portrait.
   */
  readonly picture: Picture;
  /** Shows more of this person. */
  readonly open?: () => void;
}

/** Who plays and who directs. */
export const PeopleRow = ({ title, people }: { title: string; people: readonly Person[] }) =>
  people.length > 0 && (
    <TitleSection title={title}>
      <TitleRow className={styles.people}>
        {people.map(({ name, role, picture, open }, index) => (
          <button
            type="button"
            // biome-ignore lint/suspicious/noArrayIndexKey: one person may play two parts, and direct
            key={index}
            className={styles.person}
            onClick={open}
            disabled={!open}
          >
            <span className={styles.portrait}>
              <CachedImageWidget
                imageUrl={picture.url}
                fallbackUrl={picture.fallbackUrl}
                httpHeaders={picture.headers}
                width={44}
                height={44}
                borderRadius="50%"
                defaultAsset="assets/images/actor_image.png"
              />
            </span>
            <span>
              <span className={styles.name}>{name}</span>
              <span className={styles.role}>{role}</span>
            </span>
          </button>
        ))}
      </TitleRow>
    </TitleSection>
  );
