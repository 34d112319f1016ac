/*
 * Shows a title's people in a row that scrolls sideways, each as a button with portrait, name and
 * role. A tap pushes the list route with that person's id, across all media types.
 */
import { appRouter } from '../app/navigator';
import { ListContentRoute } from '../app/routes';
import type { MediaActor } from '../backend/media-details';
import { CachedImageWidget } from '../ui/pictures/cached-image-widget';
import { tmdbImageUrl } from '../ui/pictures/picture-services';
import { sideways } from '../ui/sideways';
import styles from './cast-row.module.css';
import { getRole } from './detail-texts';
import pageStyles from './media-detail-page.module.css';

/** Who plays and who directs; a tap shows what else of theirs is in the library. */
export const CastRow = ({ actors }: { actors: readonly MediaActor[] }) => {
  // Without this a title with nobody listed would still show the heading above an empty row.
  if (actors.length === 0) return null;
  return (
    <section className={pageStyles.section}>
      <h2>演职人员</h2>
      <div className={`${pageStyles.row} ${styles.people}`} {...sideways}>
        {actors.map((actor, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one person may play two parts, and direct
          <Person key={index} actor={actor} />
        ))}
      </div>
    </section>
  );
};

const Person = ({ actor }: { actor: MediaActor }) => {
  // A complete picture address goes before the TMDB path, which must first be made into one.
  const { id, name, profilepathSrc, profile_path } = actor;
  // The template would turn a null id into the text "null"; the button is disabled then, so no
  // such list opens. A missing name only costs the heading, which falls back to a general word.
  const openTitles = () =>
    void appRouter.push(
      ListContentRoute({ mediaType: 'all', title: name ?? '影人', personId: `${id}` }),
    );
  return (
    <button type="button" className={styles.person} onClick={openTitles} disabled={id === null}>
      <span className={styles.portrait}>
        <CachedImageWidget
          imageUrl={profilepathSrc ?? tmdbImageUrl(profile_path, 'w185')}
          width={44}
          height={44}
          borderRadius="50%"
          defaultAsset="assets/images/actor_image.png"
        />
      </span>
      <span>
        <span className={styles.name}>{name}</span>
        <span className={styles.role}>{getRole(actor)}</span>
      </span>
    </button>
  );
};
