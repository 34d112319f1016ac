import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { definePage } from '../app/page';
import { MediaDetailRoute } from '../app/routes';
import { ReportUtils } from '../backend/report-utils';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { inBackground } from '../base/in-background';
import { DatabaseRepository } from '../database/database-repository';
import { buildMediaItemWidget100 } from '../library/cards/media-cards';
import { FavoriteCubit } from '../library/favourites/favorite-cubit';
import { LibraryStore } from '../library/library-store';
import { VelmoraPlayer } from '../player/velmora-player';
import { Sources } from '../sources/sources';
import { cssColor, underWhiteText } from '../ui/pictures/dominant-color';
import { sideways } from '../ui/sideways';
import { ActionRow } from './action-row';
import { CastRow } from './cast-row';
import { DetailActions, type DetailPage } from './detail-actions';
import { DetailHeader } from './detail-header';
import { getFileLines } from './detail-texts';
import { episodeFinder } from './episode-files';
import { InfoBlock } from './info-block';
import styles from './media-detail-page.module.css';
import { MediaDetailState } from './media-detail-state';
import { MediaInfoCards } from './media-info-cards';
import { Overview } from './overview';
import { USUAL_COLOR } from './page-color';
import { VersionRow } from './version-row';

const MOST_SIMILAR = 10;

const MediaDetailView = observer(({ state: page }: { state: DetailPage }) => {
  const { state } = page;
  const color = cssColor(underWhiteText(state.dominantColor ?? USUAL_COLOR));
  return (
    <div className={styles.page} style={{ '--page-color': color } as CSSProperties}>
      <div className={styles.content}>
        <DetailHeader page={page} />
        <InfoBlock state={state} />
        <ActionRow page={page} />
        <VersionRow page={page} />
        <Overview state={state} />
        <CastRow actors={state.title.actorList} />
        <SimilarTitles state={state} />
        <MediaInfoCards info={state.mediaDetailInfo} />
        <FileBlock state={state} />
      </div>
    </div>
  );
});

const SimilarTitles = observer(({ state }: { state: MediaDetailState }) => {
  const { similarMediaList } = state.title;
  if (similarMediaList.length === 0) return null;
  return (
    <section className={styles.section}>
      <h2>更多精彩</h2>
      <div className={styles.row} {...sideways}>
        {similarMediaList
          .slice(0, MOST_SIMILAR)
          .map((media) => buildMediaItemWidget100(media, { isWhite: true }))}
      </div>
    </section>
  );
});

const FileBlock = observer(({ state }: { state: MediaDetailState }) => (
  <footer className={styles.file}>
    {getFileLines(state.media).map((line) => (
      <p key={line}>{line}</p>
    ))}
  </footer>
));

export const MediaDetailPage = definePage(MediaDetailRoute, {
  createState({ args, scope, close }): DetailPage {
    const favorites = locator.get(FavoriteCubit);
    const api = locator.get(VelmoraApiService);
    const services = {
      repository: locator.get(DatabaseRepository),
      api,
      findEpisodes: episodeFinder({ api, findSource: locator.get(Sources).find }),
      player: locator.get(VelmoraPlayer),
      library: locator.get(LibraryStore),
      events: locator.get(AppEventBus),
      favorites,
    };
    inBackground(locator.get(ReportUtils).reportAutofillByApp(false));
    const state = new MediaDetailState(services, args.mediaEntity, scope);
    return { state, actions: new DetailActions(state, services, close), favorites };
  },
  view: MediaDetailView,
  isDarkAtTop: () => true,
});
