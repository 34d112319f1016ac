import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { groupBy } from '../base/group-by';
import { errorText } from '../base/mask-secrets';
import { accountIdOf } from '../database/account-report';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaEntity } from '../database/entities/scraper-media-entity';
import { RemovedFiles } from '../database/removed-files';
import { logcate } from '../host/log';
import { titleKeyOf } from './title-details';

export interface RemovalServices {
  repository: Pick<DatabaseRepository, 'getScraperMediaByMediaId' | 'deleteScraperMediaByPaths'>;
  api: Pick<VelmoraApiService, 'deleteScraperResults'>;
  events: AppEventBus;
}

/**
 * Takes every season, version and copy of a title out of the library, all or none of them; the files
 * stay. Then the backend hears of it. Answers with the number of rows, and whether each account was
 * told: one that was not may bring its files back with the next sync.
 */
export async function removeTitle(
  { repository, api, events }: RemovalServices,
  media: ScraperMediaEntity,
): Promise<{ count: number; isReported: boolean }> {
  const rows = await relatedRows(repository, media);
  const paths = rows.map(({ path }) => path);
  await RemovedFiles.remember('video', paths);
  await repository.deleteScraperMediaByPaths(paths);
  events.fire(new ScraperMediaUpdatedEvent());
  // A share's connection is its account, so two shares of one kind are two groups.
  const groups = groupBy(rows, ({ scraperType, connectionId }) => `${scraperType}/${connectionId}`);
  const reports = await Promise.all([...groups.values()].map((group) => report(api, group)));
  return { count: rows.length, isReported: !reports.includes(false) };
}

async function relatedRows(
  repository: RemovalServices['repository'],
  media: ScraperMediaEntity,
): Promise<ScraperMediaEntity[]> {
  const title = titleKeyOf(media);
  const rows = title && (await repository.getScraperMediaByMediaId(title.mediaId, title.mediaType));
  return rows?.length ? rows : [media];
}

/** Files on the phone belong to no account; there is nothing to tell. */
async function report(api: RemovalServices['api'], rows: ScraperMediaEntity[]): Promise<boolean> {
  const { scraperType } = rows[0]!;
  try {
    const appUserId = await accountIdOf(rows[0]!);
    if (!appUserId || !scraperType) return true;
    await api.deleteScraperResults(
      { scraperType, appUserId, operateType: 'delete', deviceType: 'phone' },
      rows.map(({ path }) => path).filter(Boolean),
    );
    return true;
  } catch (error) {
    logcate(`deleteScraperResults: ${errorText(error)}`);
    return false;
  }
}
