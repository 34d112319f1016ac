/*
 * Lists the offers that the backend recommends for the welfare page, or a note when there are
 * none. createState picks the items of one place out of the RecommendList already in the registry,
 * so nothing is fetched here, and a tap opens the offer's address in the web page.
 */
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { definePage } from '../app/page';
import { RecommendList } from '../backend/recommend-list';
import type { RecommendItem } from '../backend/recommendations';
import { MineWelfareRoute, WebRoute } from '../routes/routes';
import { EmptyNote } from '../ui/empty-note';
import { Page } from '../ui/page';
import { CachedImageWidget } from '../ui/pictures/cached-image-widget';
import styles from './mine-welfare-page.module.css';

const TITLE = '维莫拉福利';

/**
 * Only an offer of type 'h5' with a non-empty address opens; a tap on another one does nothing. An
 * offer without a name gets the page's own title.
 */
function openOffer({ actionType, actionValue: url, name }: RecommendItem): void {
  if (actionType === 'h5' && url) void appRouter.push(WebRoute({ url, title: name ?? TITLE }));
}

const MineWelfareView = ({ state: offers }: { state: readonly RecommendItem[] }) => (
  <Page title={TITLE}>
    {offers.length === 0 ? (
      <EmptyNote>暂无福利内容</EmptyNote>
    ) : (
      <div className={styles.list}>
        {offers.map((offer, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list is read once and never changes
          <Offer key={index} offer={offer} />
        ))}
      </div>
    )}
  </Page>
);

const Offer = ({ offer }: { offer: RecommendItem }) => {
  // A missing or blank end time gives undefined or an empty string, and React draws nothing for
  // either, so the line is left out.
  const end = offer.endtime?.trim();
  return (
    <button type="button" aria-label={offer.name ?? TITLE} onClick={() => openOffer(offer)}>
      <CachedImageWidget imageUrl={offer.recommendUrl} placeholderView={<span />} />
      {end && <small>截止至{end}</small>}
    </button>
  );
};

export const MineWelfarePage = definePage(MineWelfareRoute, {
  createState: () => {
    const { places } = locator.get(RecommendList);
    // A list without this place, or a place without items, becomes an empty array, which the view
    // shows as the note.
    return places.find(({ position }) => position === 'phoneWelfareCenter')?.items ?? [];
  },
  view: MineWelfareView,
});
