/*
 * Asks the backend which titles belong to one person and tells whether a library title is among
 * them. load() fills the id sets from which includes() answers, so nothing is included before the
 * first success. Failures end up in error and are not thrown.
 */
import { makeObservable, observable } from 'mobx';
import { isSuccess } from '../../backend/envelope';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { errorText } from '../../base/mask-secrets';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

const FAILED = '获取影人关联影片失败';

/** The films and series in which a person had a part, as the backend knows them. */
export class PersonMedia {
  isLoading = false;
  error: string | null = null;
  /**
   * Movies and series stay apart: a listed movie 5 does not let the series 5 pass.
   */
  #films: ReadonlySet<number> = new Set();
  #series: ReadonlySet<number> = new Set();

  constructor(
    private readonly api: Pick<VelmoraApiService, 'getPersonRelateMedias'>,
    private readonly personId: string,
  ) {
    makeObservable(this, { isLoading: observable, error: observable });
  }

  async load(): Promise<void> {
    this.isLoading = true;
    this.error = null;
    try {
      const { data: answer } = await this.api.getPersonRelateMedias({ personId: this.personId });
      if (isSuccess(answer)) {
        // Missing data gives an empty set, as new Set(undefined) does.
        this.#films = new Set(answer.data?.movie);
        this.#series = new Set(answer.data?.tv);
      } else this.error = answer.msg ?? FAILED;
    } catch (error) {
      this.error = `${FAILED}: ${errorText(error)}`;
    }
    // Comes last because the sets are not observable: whoever reacts to this change finds them
    // filled.
    this.isLoading = false;
  }

  /**
   * An arrow function keeps its this when passed on as a bare callback.
   */
  readonly includes = ({ mediaId, mediaType }: ScraperMediaEntity): boolean => {
    if (mediaId === null) return false;
    if (mediaType === 'movie') return this.#films.has(mediaId);
    return mediaType === 'tv' && this.#series.has(mediaId);
  };
}
