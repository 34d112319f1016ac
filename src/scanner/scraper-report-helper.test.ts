/*
 * Runs a table of source types through the report helper and checks the refusal message together
 * with what reached the test backend. The stored account ids let the Baidu and 123 cases succeed,
 * while nfs is reported under its own connection id.
 */
import { beforeEach, expect, test } from 'vitest';
import { AppUserIdManager } from '../app/app-user-id-manager';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { TestBackend } from './scanner-fixture';
import { ScraperReportHelper } from './scraper-report-helper';

beforeEach(async () => {
  setHost(new MemoryHost());
  await AppUserIdManager.set123AppUserId('u123');
  await AppUserIdManager.setBaiduAppUserId('ub');
});

const none = { scraperType: null, appUserId: null, connectionId: null };
test.each([
  ['local', null, 'No app user id', none],
  ['115', null, 'No 115 app user id', none],
  ['webdav', null, 'No webdav connection id', none],
  ['nfs', 'c1', null, { scraperType: 'nfs', appUserId: 'c1', connectionId: 'c1' }],
  ['Baidu', null, null, { scraperType: 'baidu', appUserId: 'ub', connectionId: 'ub' }],
  ['123', 'c1', null, { scraperType: '123', appUserId: 'u123', connectionId: 'u123' }],
])('%s with connection %s', async (scraperType, connectionId, refusal, sent) => {
  const backend = new TestBackend();
  // Only 7 counts as recognised, since 0 is below 1 and null is no id, so three rows give one
  // record.
  const rows = [7, 0, null].map((mediaId) =>
    ScraperMediaEntity.create({ path: `x://${mediaId}`, scraperType, mediaId }),
  );
  const source = { collectionId: null, connectionId };
  const answer = await ScraperReportHelper.reportScraperResults(backend, rows, source);
  expect(answer).toMatchObject({ success: refusal === null, msg: refusal });
  // A refused case sends no report, so the fallback supplies one record of nulls and the length
  // check holds for both outcomes.
  const [query, records] = backend.reports[0] ?? [none, [none]];
  expect(records).toHaveLength(1);
  expect({ ...query, connectionId: records[0]?.connectionId }).toMatchObject(sent);
});
