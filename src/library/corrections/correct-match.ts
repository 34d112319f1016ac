import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { titleKeyOf } from '../../database/library/title-key';
import type { SourceNews } from '../../sync/source-news';
import { withTitle } from './corrected-row';

export interface CorrectionServices {
  repository: Pick<
    DatabaseRepository,
    'correctMedia' | 'getScraperMediaByPath' | 'getScraperMediaByPaths' | 'getScraperMediaByMediaId'
  >;
  news: Pick<SourceNews, 'hearRemovalsOf'>;
}

/**
 * Gives a file, or all files of its series, the title that the user has picked, all or nothing.
 * Answers the new rows, that of the file first. The backend hears of it by and by. What was removed on
 * other devices meanwhile does not come back by it.
 */
export async function correctMatch(
  file: ScraperMediaEntity,
  title: ScraperMediaEntity,
  { repository, news }: CorrectionServices,
): Promise<ScraperMediaEntity[]> {
  const isSeries = title.mediaType === 'tv';
  const shown = isSeries ? await withSameTitle(file, repository) : [file];
  const isInLibrary = (await repository.getScraperMediaByPath(file.path)) !== null;
  await news.hearRemovalsOf(shown);
  const there = await stillThere(shown, repository);
  const files = isInLibrary ? there : [file, ...there];
  if (files.length === 0) throw new Error('影片已在其他设备移除');
  const rows = files.map((one) => withTitle(one, title));
  await repository.correctMedia(rows);
  return rows;
}

type Library = CorrectionServices['repository'];

/** The file itself always, and those that were taken for the same title. */
async function withSameTitle(
  file: ScraperMediaEntity,
  repository: Library,
): Promise<readonly ScraperMediaEntity[]> {
  const key = titleKeyOf(file);
  const same = key ? await repository.getScraperMediaByMediaId(key.mediaId, key.mediaType) : [];
  return [file, ...same.filter(({ path }) => path !== file.path)];
}

/** As the library has them now. */
async function stillThere(
  files: readonly ScraperMediaEntity[],
  repository: Library,
): Promise<ScraperMediaEntity[]> {
  const rows = await repository.getScraperMediaByPaths(files.map(({ path }) => path));
  const byPath = new Map(rows.map((row) => [row.path, row]));
  return files.flatMap(({ path }) => byPath.get(path) ?? []);
}
