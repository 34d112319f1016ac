import { ReportScraperResultsRequest } from '../../backend/scan-results';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { titleKeyOf } from '../../database/library/title-key';
import { accountIdOf } from '../../database/user/user-reports';
import { withTitle } from './corrected-row';

export interface CorrectionServices {
  api: Pick<VelmoraApiService, 'updateScraperResults'>;
  repository: Pick<DatabaseRepository, 'correctMedia' | 'getScraperMediaByMediaId'>;
}

/** A long series has a thousand files, and a question for each. */
const AT_ONCE = 8;

/**
 * Gives a file, or all files of its series, the title that the user has picked: first at the
 * backend, then here, all or nothing. Answers the new rows, that of the file first.
 */
export async function correctMatch(
  file: ScraperMediaEntity,
  title: ScraperMediaEntity,
  services: CorrectionServices,
): Promise<ScraperMediaEntity[]> {
  const files = await filesOf(file, title, services);
  const rows = files.map((one) => withTitle(one, title));
  const known: ScraperMediaEntity[] = [];
  for (let start = 0; start < rows.length; start += AT_ONCE) {
    const some = rows.slice(start, start + AT_ONCE).map((row) => report(row, services.api));
    known.push(...(await Promise.all(some)));
  }
  await services.repository.correctMedia(known);
  return known;
}

/** The file itself always, and those that were taken for the same series. */
async function filesOf(
  file: ScraperMediaEntity,
  title: ScraperMediaEntity,
  { repository }: CorrectionServices,
): Promise<readonly ScraperMediaEntity[]> {
  const old = title.mediaType === 'tv' ? titleKeyOf(file) : null;
  const same = old ? await repository.getScraperMediaByMediaId(old.mediaId, old.mediaType) : [];
  return [file, ...same.filter(({ path }) => path !== file.path)];
}

/** The backend may know more of the title by now. */
async function report(
  row: ScraperMediaEntity,
  api: CorrectionServices['api'],
): Promise<ScraperMediaEntity> {
  const { scraperType, path, connectionId } = row;
  const appUserId = await accountIdOf(row);
  if (!appUserId || !scraperType) return row;
  const request = ReportScraperResultsRequest.fromScraperMediaEntity(row, { connectionId });
  const { data: answer } = await api.updateScraperResults(
    { scraperType, appUserId, path },
    request,
  );
  const stored = answer.code === 200 ? answer.data : null;
  const { version } = row;
  return stored?.path === path && stored.mediaId !== null ? { ...stored, version } : row;
}
