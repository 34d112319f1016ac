/*
 * Shows the titles that the backend finds for a name or an id, and hands back the one that is
 * tapped. Loading starts in the constructor and goes by name when there is one, otherwise by id.
 * Either way the answers become rows made from the file's own row and the found title, so that a
 * tapped one can be returned as it is.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { SearchResultRoute } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { Page } from '../../ui/page';
import { PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { Spinner } from '../../ui/spinner';
import { detailRow, titleRow } from './corrected-row';
import styles from './search-result-page.module.css';

type SearchArgs = Parameters<typeof SearchResultRoute>[0];

/** The titles that the backend offers for a name, or for an id where there is no name. */
class SearchResults {
  /** Each as the row that the file would become. */
  titles: readonly ScraperMediaEntity[] = [];
  /**
   * True from the start, so the first draw shows the spinner and not an empty page.
   */
  isLoading = true;

  constructor(
    private readonly api: Pick<VelmoraApiService, 'searchByPage' | 'getMediaDetail'>,
    readonly args: SearchArgs,
    readonly choose: (title: ScraperMediaEntity) => void,
  ) {
    // The list is replaced as a whole, so only the reference is watched and the rows stay plain
    // objects.
    makeObservable(this, { titles: observableRef, isLoading: observable });
    // Not awaited, since a constructor cannot wait. It comes after makeObservable so that what it
    // changes is already watched.
    inBackground(this.#load());
  }

  get heading(): string {
    const { title, tmdbId } = this.args;
    // The name wins over the id, as in #load: an empty title with the id "603" gives "603" in the
    // heading.
    return title || tmdbId ? `"${title || tmdbId}"的搜索结果` : '搜索结果';
  }

  async #load(): Promise<void> {
    try {
      const titles = this.args.title ? await this.#byName() : await this.#byId();
      // After an await the code is outside any action, so the change needs one of its own.
      runInAction(() => {
        this.titles = titles;
      });
    } catch (error) {
      // An empty page would say that there is no such title.
      dialogHost.showToast(`搜索失败: ${errorText(error)}`, 'warning');
    } finally {
      // In the finally block, so the spinner also goes away after a failure.
      runInAction(() => {
        this.isLoading = false;
      });
    }
  }

  async #byName(): Promise<ScraperMediaEntity[]> {
    const { title: name, mediaEntity } = this.args;
    // Asks for the first page of up to 100 titles; no further page is fetched.
    const { data: answer } = await this.api.searchByPage(
      { page: 1, pageSize: 100 },
      { path: name, name, language: 'zh-CN' },
    );
    // An answer with another code than 200, or without a first result, counts as nothing found and
    // raises no error. Only a thrown error leads to the toast in #load.
    const found = answer.code === 200 ? (answer.resultList?.[0]?.mediaInfo.results ?? []) : [];
    return found.map((title) => titleRow(mediaEntity, title));
  }

  async #byId(): Promise<ScraperMediaEntity[]> {
    const { tmdbId, mediaEntity } = this.args;
    const mediaType = this.args.mediaType === 'tv' ? 'tv' : 'movie';
    // Only digits are sent. "603" passes, while "60a" or an empty text gives an empty list without
    // asking the backend.
    if (!/^\d+$/.test(tmdbId)) return [];
    const { data: answer } = await this.api.getMediaDetail({ type: mediaType, id: Number(tmdbId) });
    const found = answer.data?.mediaInfo;
    // An id stands for one title at most, so the list has one row or none.
    return found ? [detailRow(mediaEntity, found, mediaType)] : [];
  }
}

const SearchResultView = observer(({ state }: { state: SearchResults }) => (
  <Page title="搜索结果" className={styles.page}>
    <h2>{state.heading}</h2>
    {state.isLoading && (
      <div className={styles.loading}>
        <Spinner />
      </div>
    )}
    {state.titles.map((title) => (
      <button
        key={`${title.mediaType} ${title.mediaId}`}
        type="button"
        className={styles.title}
        onClick={() => state.choose(title)}
      >
        <PosterImageWidget
          posterSrc={title.posterSrc}
          posterPath={title.posterPath}
          width={110}
          height={165}
        />
        <span className={styles.texts}>
          <b>{title.title ?? title.name ?? '未知'}</b>
          <small>{title.mediaType === 'movie' ? title.releaseDate : title.firstAirDate}</small>
          <span>{title.overview}</span>
        </span>
      </button>
    ))}
  </Page>
));

export const SearchResultPage = definePage(SearchResultRoute, {
  // The page's `close` serves as `choose`: a tap on a title ends the page with that row as its
  // result.
  createState: ({ args, close }) => new SearchResults(locator.get(VelmoraApiService), args, close),
  view: SearchResultView,
});
