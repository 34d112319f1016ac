import {
  ReportScraperResultsRequest,
  type ReportScraperResultsResponse,
} from '../backend/scan-results';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { itemsOf } from '../collections/collected-titles';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { accountIdOf } from '../database/user/user-reports';
import { logcatd } from '../host/log';
import { sourceKind } from '../sources/accounts/source-kinds';

type Media = Pick<ScraperMediaEntity, 'scraperType'>;
export type ReportApi = Pick<VelmoraApiService, 'reportScraperResults' | 'addCollectionMedia'>;

/**
 * Tells the backend what the files of one source are, for the user's other devices. Fails when the
 * backend cannot be reached; whatever else keeps it from reporting is told in the answer.
 */
async function reportScraperResults(
  api: ReportApi,
  rows: readonly ScraperMediaEntity[],
  { collectionId, connectionId }: { collectionId: number | null; connectionId: string | null },
): Promise<ReportScraperResultsResponse> {
  const [first] = rows;
  if (!first) return refusal('No entities to report');
  const scraperType = typeOf(first);
  logcatd(`sourceType: ${scraperType}`);
  const appUserId = await accountIdOf({ scraperType, connectionId });
  if (!appUserId) {
    if (collectionId !== null) await addToCollection(api, rows, collectionId);
    return refusal(missingIdMessage(scraperType));
  }

  const account = { connectionId: appUserId };
  const records = rows
    .filter(isRecognised)
    .map((row) => ReportScraperResultsRequest.fromScraperMediaEntity(row, account));
  const query = { scraperType, appUserId, collectionId };
  return (await api.reportScraperResults(query, records)).data;
}

/** What belongs to no account is never reported, and a report is what fills a collection otherwise. */
async function addToCollection(
  api: ReportApi,
  rows: readonly ScraperMediaEntity[],
  collectionId: number,
): Promise<void> {
  await api.addCollectionMedia({ collectionId }, itemsOf(rows, collectionId));
}

export const ScraperReportHelper = { reportScraperResults };

/** The backend knows the film or series of this file. */
export function isRecognised({ mediaId }: Pick<ScraperMediaEntity, 'mediaId'>): boolean {
  return mediaId !== null && mediaId >= 1;
}

function typeOf({ scraperType }: Media): string {
  return (scraperType ?? '').toLowerCase();
}

function missingIdMessage(type: string): string {
  const family = sourceKind(type)?.family;
  if (family === 'drive') return `No ${type} app user id`;
  return family === 'share' ? `No ${type} connection id` : 'No app user id';
}

function refusal(msg: string): ReportScraperResultsResponse {
  return { success: false, msg, code: null, data: null };
}
