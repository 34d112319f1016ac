import { isSuccess } from '../../backend/envelope';
import type {
  MediaActor,
  MediaActorData,
  MediaDetailInfo,
  MediaImageData,
  MediaRatingData,
  TMDBImage,
} from '../../backend/media-details';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import type { TitleKey } from '../../database/library/title-key';
import { tmdbImageUrl } from '../../ui/pictures/picture-services';
import { MediaRatingCacheHelper } from './rating-cache';

/** All that belongs to a film or series, not to its files; it comes piece by piece. */
export interface TitleDetails {
  readonly mediaInfo: MediaDetailInfo | null;
  readonly mediaRating: MediaRatingData | null;
  readonly logoUrl: string | null;
  /** The cast, then the directors. */
  readonly actorList: readonly MediaActor[];
  /** Titles of the library that share the first genre. */
  readonly similarMediaList: readonly ScraperMediaEntity[];
}

export const noDetails: TitleDetails = {
  mediaInfo: null,
  mediaRating: null,
  logoUrl: null,
  actorList: [],
  similarMediaList: [],
};

export type TitleApi = Pick<
  VelmoraApiService,
  'getMediaDetail' | 'getMediaActor' | 'getMediaRating' | 'getTMBDMediaImgs'
>;

/** Questions about a title. The page does without an answer, so a failure is none. */
export function titleQuestions(api: TitleApi) {
  return {
    requestMediaDetail: ({ mediaType: type, mediaId: id }: TitleKey) =>
      orNothing(async () => (await api.getMediaDetail({ type, id })).data.data),

    requestMediaActor: ({ mediaType: type, mediaId: id }: TitleKey) =>
      orNothing(async () => {
        const { data } = (await api.getMediaActor({ type, id })).data;
        return data && castAndDirectors(data);
      }),

    async loadMediaRatingWithCache({ mediaType, mediaId }: TitleKey) {
      const cached = await MediaRatingCacheHelper.loadCache(mediaType, mediaId);
      if (cached) return cached;
      return orNothing(async () => {
        const { data: answer } = await api.getMediaRating({ mediaType, mediaId });
        const { data } = answer;
        if (!data || !isSuccess(answer)) return null;
        await MediaRatingCacheHelper.saveCache(mediaType, mediaId, data);
        return data;
      });
    },

    /** The metadata service has logos of titles for which the backend knows none. */
    loadLogoFromTMDB: ({ mediaType: type, mediaId: id }: TitleKey) =>
      orNothing(async () => {
        const { data } = (await api.getTMBDMediaImgs({ type, id })).data;
        return tmdbImageUrl(chooseLogo(data?.logos ?? [])?.file_path, 'original');
      }),
  };
}

async function orNothing<T>(ask: () => Promise<T | null>): Promise<T | null> {
  return ask().catch(() => null);
}

function castAndDirectors({ cast, crew }: MediaActorData): MediaActor[] {
  return [...(cast ?? []), ...(crew ?? []).filter(({ job }) => job === 'Director')];
}

/** The logo in the backend's artwork, a Chinese one if it can be. */
export function getLogoUrl(imgs: MediaImageData | null, mediaType: string | null): string | null {
  const logos =
    mediaType === 'movie'
      ? [imgs?.movielogo, imgs?.hdmovielogo]
      : mediaType === 'tv'
        ? [imgs?.tvlogo, imgs?.hdtvlogo]
        : [];
  const images = logos.find((list) => list?.length) ?? [];
  return (images.find(({ lang }) => lang === 'zh') ?? images[0])?.url ?? null;
}

function chooseLogo(logos: readonly TMDBImage[]): TMDBImage | undefined {
  const isChinese = (logo: TMDBImage) => logo.iso_639_1 === 'zh' || logo.iso_3166_1 === 'CN';
  return logos.find(isChinese) ?? logos[0];
}

/** Candidates are rows of the same type; the genre is looked for in the text of their genre ids. */
export function findSimilar(
  media: ScraperMediaEntity,
  detail: MediaDetailInfo,
  candidates: readonly ScraperMediaEntity[],
): ScraperMediaEntity[] {
  const genre = detail.genres?.[0]?.id;
  if (genre === undefined || genre === null) return [];
  return candidates.filter(
    ({ genreIds, mediaId }) =>
      (genreIds ?? '').includes(`${genre}`) && (mediaId === null || mediaId !== media.mediaId),
  );
}
