/*
 * Runs one whole video scan over files held in memory and checks the rows it leaves in the
 * library. The standins start once and supply the settings that the in-memory host is built with.
 * After the login and the database are set up, the top of the local source is listed, and the
 * listed entries go to the scanner as a user's choice would. The rows are read once the scan has
 * ended.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Standins, startStandins } from '../../standins/index';
import { AppEventBus } from '../app/events';
import { fetched, loggedIn } from '../backend/backend-fixture';
import { Scope } from '../base/scope';
import { openMemoryDatabase } from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { LocalSource } from '../sources/local/local-source';
import { ScraperMediaHelper } from './scraper-media-helper';
import { ScraperMusicHelper } from './scraper-music-helper';
import { ScraperService } from './scraper-service';

const dataFolder = mkdtempSync(join(tmpdir(), 'scan-'));
let standins: Standins;
beforeAll(async () => {
  standins = await startStandins({ dataFolder, say: () => {} });
});
afterAll(async () => {
  // The standins were given this folder, so they are closed before it is deleted.
  await standins.close();
  rmSync(dataFolder, { recursive: true });
});

test('folders of the phone become a library', async () => {
  const names = [
    '大雄兔.mkv',
    'holiday_unknown.mp4',
    '雾港来信/第一季/01.mkv',
    '雾港来信/第一季/02.mkv',
  ];
  // The files are empty, so the scan has only their names and folders to go by.
  const files = Object.fromEntries(names.map((name) => [`/storage/Films/${name}`, '']));
  const host = new MemoryHost({ settings: standins.settings, http: fetched, files });
  setHost(host);
  const { mediaApi } = await loggedIn('13911116666');
  const { repository } = await openMemoryDatabase();
  const events = new AppEventBus();
  const media = new ScraperMediaHelper(mediaApi, repository, events);
  const music = new ScraperMusicHelper(mediaApi, repository);
  const player = { parseMusic: async () => null };
  const scanner = new ScraperService({ events, media, music, player, repository }, new Scope());

  const source = new LocalSource(host.files);
  const top = { connectionId: '', thirdPartId: null };
  const { entries } = await source.list(top, { purpose: 'browse', sort: null, mark: null });
  const chosen = { entries, basePath: '', connectionId: '', collectionId: null } as const;
  await scanner.startScraping({ source, contentType: 'video', ...chosen });

  const rows = await repository.getAllScraperMedia();
  const found = rows.map(({ path, mediaType, name, thirdPartId }) => [
    path,
    mediaType,
    name,
    thirdPartId,
  ]);
  // Four files give three rows: both episodes share one, whose path and id are those of the
  // season's folder. The unrecognised file keeps its full name, extension included.
  expect(found.sort()).toEqual([
    [
      'local://Films/holiday_unknown.mp4',
      'unknown',
      'holiday_unknown.mp4',
      '/storage/Films/holiday_unknown.mp4',
    ],
    ['local://Films/大雄兔.mkv', 'movie', '大雄兔', '/storage/Films/大雄兔.mkv'],
    ['local://Films/雾港来信/第一季', 'tv', '雾港来信', '/storage/Films/雾港来信/第一季'],
  ]);
});
