import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { titleKeyOf } from '../../database/library/title-key';
import { withTitle } from './corrected-row';

export interface CorrectionServices {
  repository: Pick<DatabaseRepository, 'correctMedia' | 'getScraperMediaByMediaId'>;
}

/**
 * Gives a file, or all files of its series, the title that the user has picked, all or nothing.
 * Answers the new rows, that of the file first. The backend hears of it by and by.
 */
export async function correctMatch(
  file: ScraperMediaEntity,
  title: ScraperMediaEntity,
  services: CorrectionServices,
): Promise<ScraperMediaEntity[]> {
  const files = await filesOf(file, title, services);
  const rows = files.map((one) => withTitle(one, title));
  await services.repository.correctMedia(rows);
  return rows;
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
