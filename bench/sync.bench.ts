/*
 * Measures the app against a library of 50,000 films in two ways: a phone that reads the library
 * from the backend, and a phone that scans folders it already knows. For the first, fillAccount
 * reports the results of a scan to the backend before the app starts, and follow then reloads the
 * page as if a day had passed. For the second, refresh writes the rows straight into the
 * repository and times one scan. Both send their rows in portions of 500.
 */
import type { Page } from 'playwright-core';
import { fetched, loggedIn } from '../src/backend/backend-fixture';
import { reportScraperResultsRequest } from '../src/backend/scan-results';
import { scraperMedia } from '../src/backend/title-lookup';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { setHost } from '../src/host/current';
import type { Host } from '../src/host/host';
import { MemoryHost } from '../src/host/memory-host';
import { openBenchApp } from './browser';
import { eachOf, type Failure, type Figure } from './figure';
import { untilFilled, watchFilling } from './filling';
import { filmNames, makeFilms } from './films';
import { openScanPage } from './scan-page';

const TITLES = 50_000;
/**
 * 500 folders of 100 films each, which gives the 50,000.
 */
const FOLDERS = Array<number>(500).fill(TITLES / 500);
const AT_ONCE = 500;
const ACCOUNT = { scraperType: 'nfs', appUserId: 'bench' };

/** A large library that the backend keeps, and one on the phone that is looked through again. */
export async function run(): Promise<(Figure | Failure)[]> {
  // refresh yields a single figure, so it is wrapped to match the list that follow returns.
  return eachOf({ 'second phone': follow, refresh: async () => [await refresh()] });
}

async function follow(): Promise<Figure[]> {
  const app = await openBenchApp({}, (_, phone) => fillAccount(phone));
  try {
    const { page, watch } = app;
    // The first reading must be complete, or the reload would measure an app that is still filling
    // its library.
    await untilSynced(page);
    // An init script runs at the next navigation, ahead of the page's own code, so it has to be
    // registered before the reload.
    await page.addInitScript(watchFilling, ['电影', '类别']);
    // Moves the page's date a day ahead and holds it there. Timers go on running, so waits in the
    // page still end.
    await page.clock.setFixedTime(Date.now() + 86_400_000);
    let filling = 0;
    await page.reload();
    // watch answers only with its frame and task figures, so the filling time is carried out
    // through the variable outside.
    const { longestTask } = await watch(async () => {
      filling = await untilFilled(page);
      await untilSynced(page);
    });
    return [
      {
        name: 'first start of a day: the filled home tab',
        value: filling,
        unit: 'ms',
        limit: 1500,
      },
      { name: 'longest task until all of it was read', value: longestTask, unit: 'ms', limit: 50 },
    ];
  } finally {
    await app.close();
  }
}

const untilSynced = (page: Page) =>
  page.getByText(`共处理 ${TITLES} 个文件`).waitFor({ timeout: 300_000 });

/** As if another phone had scanned a share. */
async function fillAccount(phone: Host): Promise<void> {
  setHost(new MemoryHost({ settings: phone.settings, http: fetched }));
  const { mediaApi } = await loggedIn('13800138000');
  const config = { id: ACCOUNT.appUserId, name: 'NAS', ip: '127.0.0.1', sharePath: '/films' };
  const account = { type: 'nfs', appUserId: ACCOUNT.appUserId, accountName: 'NAS' };
  await mediaApi.addResourceLibraryAccount({ ...account, configInfo: JSON.stringify(config) });
  const names = filmNames(FOLDERS);
  // 50,000 names make 100 portions. Each is looked up first, and its answers are then reported as
  // scan results.
  for (let start = 0; start < names.length; start += AT_ONCE) {
    const files = names.slice(start, start + AT_ONCE).map((name) => scraperMedia({ path: name }));
    const { data } = await mediaApi.scraperMedia(files);
    // A film without a match is reported too, with an empty id and as a movie, so the number of
    // files still comes to TITLES. createdAt is the start of the portion: 0 for the first, 500 for
    // the second.
    const reports = data.data!.map(({ path, mediaResult }) =>
      reportScraperResultsRequest({
        path: `nfs://bench/films/${path}`,
        thirdPartId: `/films/${path}`,
        mediaId: String(mediaResult?.id ?? ''),
        mediaType: mediaResult?.media_type ?? 'movie',
        connectionId: ACCOUNT.appUserId,
        scraperType: ACCOUNT.scraperType,
        createdAt: start,
      }),
    );
    await mediaApi.reportScraperResults({ ...ACCOUNT, collectionId: null }, reports);
  }
}

/** Looks through folders of which the library knows every film. */
async function refresh(): Promise<Figure> {
  const page = await openScanPage((storage) => makeFilms(storage, FOLDERS));
  try {
    // These paths have to equal those that the scan forms for the phone's files; otherwise the
    // films would count as new.
    const rows = filmNames(FOLDERS).map((name) =>
      ScraperMediaEntity.create({
        path: `local://${name}`,
        scraperType: 'local',
        mediaType: 'movie',
        title: name,
      }),
    );
    for (let start = 0; start < rows.length; start += AT_ONCE) {
      await page.repository.saveScraperMediaEntityList(rows.slice(start, start + AT_ONCE));
    }
    const { seconds } = await page.scan(page.sources.of('local'), 0, '', true);
    return {
      name: 'refresh 50,000 known films of the phone',
      value: seconds,
      unit: 's',
      limit: 10,
    };
  } finally {
    await page.close();
  }
}
