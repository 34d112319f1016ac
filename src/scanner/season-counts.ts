import type { VelmoraApiService } from '../backend/velmora-api-service';
import { FewAtATime } from '../base/few-at-a-time';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { titleKeyOf } from '../database/library/title-key';

const AT_ONCE = 4;

interface SeasonServices {
  readonly api: Pick<VelmoraApiService, 'getMediaDetail'>;
  readonly repository: Pick<DatabaseRepository, 'getSeasonCounts' | 'updateTotalSeasonsByMediaId'>;
}

/**
 * What the backend says of a file does not tell how many seasons its series has, and the cards of
 * series do. Other files of the series may know it; else the backend is asked once for each. Answers
 * whether rows have changed, and never fails: the page of a series asks again.
 */
export async function countSeasons(
  { api, repository }: SeasonServices,
  rows: readonly ScraperMediaEntity[],
  signal?: AbortSignal,
): Promise<boolean> {
  const series = rows.filter((row) => row.mediaType === 'tv' && row.sourceType !== 'douban');
  const ids = [...new Set(series.flatMap((row) => titleKeyOf(row)?.mediaId ?? []))];
  if (ids.length === 0) return false;
  const few = new FewAtATime(AT_ONCE);
  let hasChanged = false;
  try {
    const known = await repository.getSeasonCounts(ids);
    const count = async (id: number) => {
      const seasons = known.get(id) ?? (await askFor(id, api, signal));
      if (seasons === null) return;
      await repository.updateTotalSeasonsByMediaId(id, 'tv', seasons);
      hasChanged = true;
    };
    await Promise.all(ids.map((id) => few.run(() => count(id))));
  } catch (error) {
    console.log(`countSeasons: ${errorText(error)}`);
  }
  return hasChanged;
}

async function askFor(id: number, api: SeasonServices['api'], signal?: AbortSignal) {
  if (signal?.aborted) return null;
  try {
    const { data: answer } = await api.getMediaDetail({ type: 'tv', id });
    return answer.data?.mediaInfo?.number_of_seasons ?? null;
  } catch {
    return null;
  }
}
