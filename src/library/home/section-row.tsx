import ChevronIcon from '@mui/icons-material/ChevronRightRounded';
import type { ReactNode } from 'react';
import { appRouter } from '../../app/navigator';
import { AssetPicture, hasAssetPicture } from '../../ui/pictures/asset-picture';
import { sideways } from '../../ui/sideways';
import type { HomeRow } from './home-sections';
import styles from './section-row.module.css';

const SERVER_ICON = 'assets/images/icon_emby.png';

/** A section: its title, the way to all of it, and a row of cards that moves sideways. */
export const SectionRow = ({ row, children }: { row: HomeRow; children: ReactNode }) => (
  <section className={styles.section} data-kind={row.kind}>
    <div className={styles.head}>
      {row.kind === 'server' && hasAssetPicture(SERVER_ICON) && (
        <AssetPicture name={SERVER_ICON} size={22} />
      )}
      <h2>{row.title}</h2>
      <button type="button" onClick={() => void appRouter.push(row.all)}>
        全部 {row.count}
        <ChevronIcon className={styles.chevron} />
      </button>
    </div>
    <div className={styles.cards} ref={watchWidth} {...sideways}>
      <div>{children}</div>
    </div>
  </section>
);

/** A row that fits into the page has no use for a sideways touch, and leaves it to the pager. */
function watchWidth(row: HTMLElement | null) {
  if (!row) return;
  const measured = new ResizeObserver(() =>
    row.toggleAttribute('data-fits', row.scrollWidth <= row.clientWidth),
  );
  measured.observe(row);
  measured.observe(row.firstElementChild!);
  return () => measured.disconnect();
}
