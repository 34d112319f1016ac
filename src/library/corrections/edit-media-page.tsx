/*
 * Lets the user correct which title a media file was taken for. The form starts from the row's
 * present match, and its fields and type buttons write straight into the state. A search opens the
 * result page with the typed title and id and waits there for a choice. The chosen row then goes
 * through correctMatch, and this page closes with the first of the rows that come back. Without a
 * choice, or after a failed update, the form stays open with what was typed.
 */
import { makeAutoObservable } from 'mobx';
import { observer } from 'mobx-react-lite';
import Check from '~icons/ic/round-check';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { manualMatchTitle } from '../../database/library/title-names';
import { EditMediaRoute, SearchResultRoute } from '../../routes/routes';
import { sourceNews } from '../../sync/sync-services';
import { BorderlessTextField } from '../../ui/borderless-text-field';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import {
  CorrectionChoices,
  CorrectionLine,
  CorrectionPage,
  CorrectionSection,
} from '../../ui/forms/correction-page';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { type CorrectionServices, correctMatch } from './correct-match';
import styles from './edit-media-page.module.css';

/**
 * These texts are the button labels and also the values kept in `type`. The constructor and
 * search() compare and assign the same texts, so a change here has to be made there too.
 */
const types = ['全部', '电影', '剧集'];

/** What the user says of a file that was taken for the wrong title, or for none. */
class EditMedia {
  title: string;
  year: string;
  tmdbId: string;
  type: string;

  constructor(
    readonly media: ScraperMediaEntity,
    readonly services: CorrectionServices,
    readonly close: (corrected: ScraperMediaEntity) => void,
  ) {
    const { mediaType, releaseDate, mediaId } = media;
    this.title = manualMatchTitle(media);
    // A date like "2019-05-01" gives "2019"; null or a text shorter than four characters gives an
    // empty field.
    this.year = releaseDate && releaseDate.length >= 4 ? releaseDate.slice(0, 4) : '';
    // Upper and lower case are treated alike, so "TV" becomes '剧集'. A type that is neither film
    // nor series becomes '其他', which is not among the buttons, so none of them is drawn as
    // pressed.
    this.type =
      mediaType === null
        ? '全部'
        : ({ movie: '电影', tv: '剧集' }[mediaType.toLowerCase()] ?? '其他');
    // The field edits text, so the number is turned into one. Without an id it starts empty, which
    // search() takes as no id.
    this.tmdbId = mediaId === null ? '' : String(mediaId);
    // The row, the services and the callback stay plain, as they are only passed on. The call
    // comes after the assignments because MobX picks up the properties that exist by then.
    makeAutoObservable(this, { media: false, services: false, close: false });
  }

  async search(): Promise<void> {
    const title = this.title.trim();
    const tmdbId = this.tmdbId.trim();
    // One of the two is enough. Both were trimmed before, so a field with nothing but spaces
    // counts as empty.
    if (!title && !tmdbId) {
      dialogHost.showToast('请输入影片标题或ID', 'warning');
      return;
    }
    // Every choice except '剧集' goes on as 'movie'. The result page needs this for a lookup by id,
    // where the kind of title is part of the request.
    const mediaType = this.type === '剧集' ? 'tv' : 'movie';
    // Settles when the result page closes, with the row that was tapped there or with nothing.
    const chosen = await appRouter.push(
      SearchResultRoute({ mediaEntity: this.media, title, tmdbId, doubanId: '', mediaType }),
    );
    if (chosen) await this.#correct(chosen);
  }

  async #correct(chosen: ScraperMediaEntity): Promise<void> {
    // The kind of the chosen row decides the texts, not the type button that was pressed in the
    // form.
    const isSeries = chosen.mediaType === 'tv';
    const text = isSeries ? '正在更新所有季...' : '正在更新媒体信息...';
    try {
      const rows = await behindBox(text, () => correctMatch(this.media, chosen, this.services));
      dialogHost.showToast(isSeries ? `已更新 ${rows.length} 个季的信息` : '已添加到媒体库');
      this.close(rows[0]!);
    } catch (error) {
      // Nothing was changed; the user can try again.
      dialogHost.showToast(`更新失败: ${errorText(error)}`, 'warning');
    }
  }
}

const EditMediaView = observer(({ state }: { state: EditMedia }) => (
  <CorrectionPage
    icon={<AssetPicture name="assets/images/icon_file_video.png" size={44} />}
    path={state.media.path}
    action={{ label: '搜索', run: () => inBackground(state.search()) }}
  >
    <CorrectionSection title="模糊匹配">
      <CorrectionLine label="标题*">
        <BorderlessTextField
          value={state.title}
          hintText="请输入影片名称"
          onChange={(text) => {
            state.title = text;
          }}
        />
      </CorrectionLine>
      <CorrectionLine label="年份">
        <BorderlessTextField
          value={state.year}
          hintText=""
          inputMode="numeric"
          onChange={(text) => {
            state.year = text;
          }}
        />
      </CorrectionLine>
      <CorrectionChoices label="类型">
        <span className={styles.types}>
          {types.map((type) => (
            <button
              key={type}
              type="button"
              aria-pressed={type === state.type}
              onClick={() => {
                state.type = type;
              }}
            >
              {type === state.type && <Check />}
              {type}
            </button>
          ))}
        </span>
      </CorrectionChoices>
    </CorrectionSection>
    <CorrectionSection title="ID检索">
      <CorrectionLine label="TMDB ID">
        <BorderlessTextField
          value={state.tmdbId}
          hintText=""
          inputMode="numeric"
          onChange={(text) => {
            state.tmdbId = text;
          }}
        />
      </CorrectionLine>
    </CorrectionSection>
  </CorrectionPage>
));

/**
 * The repository and the news are fetched when the page is opened, not when this module is loaded.
 */
export const EditMediaPage = definePage(EditMediaRoute, {
  createState: ({ args, close }) =>
    new EditMedia(
      args.mediaEntity,
      { repository: locator.get(DatabaseRepository), news: sourceNews() },
      close,
    ),
  view: EditMediaView,
});
