import { Fragment } from 'react';
import { Gaps } from '../gaps';
import { AssetPicture } from '../pictures/asset-picture';
import { sideways } from '../sideways';
import styles from './info-block.module.css';

interface InfoBlockProps {
  /** Null: this title never has any, and their line has no place. */
  ratings: readonly { readonly icon: string; readonly value: string }[] | null;
  /** Facts of one line, with a thin stroke between them; empty ones are left out. */
  facts: readonly string[];
  /** Null: not known yet; the place of their line is kept. */
  genres: string | null;
  /** What the file is made of. */
  tags: readonly string[];
}

/** Ratings, date and count, genres and tags: a centred line for each. */
export const InfoBlock = ({ ratings, facts, genres, tags }: InfoBlockProps) => (
  <div className={styles.block}>
    {ratings && (
      <div className={styles.ratings}>
        {ratings.map(({ icon, value }) => (
          <span key={icon}>
            <AssetPicture name={icon} size={16} />
            {value}
          </span>
        ))}
      </div>
    )}
    <div className={styles.line}>
      {facts.filter(Boolean).map((fact, index) => (
        <Fragment key={fact}>
          {index > 0 && Gaps.H_line}
          <span>{fact}</span>
        </Fragment>
      ))}
    </div>
    {(genres !== '' || tags.length > 0) && (
      <div className={styles.scroll} {...sideways}>
        <div className={styles.line}>
          {genres && <span>{genres}</span>}
          {genres && tags.length > 0 && Gaps.H_line}
          {tags.map((tag) => (
            <span key={tag} className={styles.tag}>
              {tag}
            </span>
          ))}
        </div>
      </div>
    )}
  </div>
);
