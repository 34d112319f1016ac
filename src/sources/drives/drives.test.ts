import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { DriveType } from '../../app/app-user-id-manager';
import { appRouter } from '../../app/navigator';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { PlayRequest, SourceDriver, SourceEntry } from '../source-driver';
import { startDrives, type TestDrives } from '../testing/drive-fixture';
import { readWholeFolder } from '../whole-folder';

/** What all drives promise, over their stand-ins; a new drive is a line. */
interface Drive {
  readonly type: DriveType;
  /** The setting with the address of its API. */
  readonly api: string;
  /** A question that may be asked several times at once, and the path at which it arrives. */
  readonly ask: (source: SourceDriver) => Promise<unknown>;
  readonly path: string;
  /**
   * The page expected on top once the login has ended.
   */
  readonly login: string;
  /** What the drive says to whoever lists too often. */
  readonly tooFast: object;
  /**
   * Where folder pages are asked for; it differs from `path` when `ask` looks up a file instead.
   */
  readonly listing: string;
  /**
   * The stored login is gone after a refusal by the backend; without this it stays.
   */
  readonly forgetsRefused?: true;
}

const first = { connectionId: '', thirdPartId: null };
const list = (source: SourceDriver) =>
  source.list(first, { purpose: 'browse', sort: null, mark: null });
const lookUp = (source: SourceDriver) =>
  source.isGone({ path: '', thirdPartId: '1', connectionId: '' });

/**
 * 115 and 123 refuse for speed with a code inside the body, guangya with the HTTP status, so a
 * retry must recognise both.
 */
const drives: Drive[] = [
  {
    type: '115',
    api: 'pan115ApiAddress',
    ask: list,
    path: '/open/ufile/files',
    login: 'Pan115LoginRoute',
    tooFast: { body: { state: false, code: 406, message: '' } },
    listing: '/open/ufile/files',
  },
  {
    type: '123',
    api: 'pan123ApiAddress',
    ask: lookUp,
    path: '/api/v1/file/detail',
    login: 'Pan123LoginRoute',
    tooFast: { body: { code: 429, message: '', data: null } },
    listing: '/api/v1/file/list',
  },
  {
    type: 'guangya',
    api: 'guangyaApiAddress',
    ask: list,
    path: '/openapi/v1/file/get_file_list',
    login: 'PanGuangyaLoginRoute',
    tooFast: { status: 429 },
    listing: '/openapi/v1/file/get_file_list',
    forgetsRefused: true,
  },
];
/** These renew their logins themselves (see `direct-login-rules.test.ts`). */
const directDrives: Pick<Drive, 'type' | 'api' | 'tooFast' | 'listing'>[] = [
  {
    type: 'aliyun',
    api: 'aliyunApiAddress',
    tooFast: { status: 429, body: { code: 'TooManyRequests' } },
    listing: '/adrive/v1.0/openFile/list',
  },
  {
    type: 'baidu',
    api: 'baiduApiAddress',
    tooFast: { body: { errno: 31034 } },
    listing: '/rest/2.0/xpan/file',
  },
];
const allDrives = [...drives, ...directDrives];

let at: TestDrives;
beforeAll(async () => {
  at = await startDrives();
});
afterAll(() => at.close());
// Toasts and pages outlive a test and are counted exactly below, so each test begins with one page
// and no toast.
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // An empty page for any route lets a sign-in page be opened without building it.
  appRouter.findPage = () => ({ createState: () => null, view: () => null });
  void appRouter.replaceAll({ name: 'Hub', args: {} });
  dialogHost.toasts = [];
});

const inside = ({ thirdPartId }: SourceEntry) => ({ connectionId: '', thirdPartId });
const named = async (source: SourceDriver, folder: typeof first, name: string) =>
  (await readWholeFolder(source, folder)).find((entry) => entry.name === name)!;

type Address = Extract<PlayRequest, { url: string }>;
const statusOf = async ({ url, headers }: Address) =>
  (await fetch(url, { method: 'HEAD', headers })).status;

test.each(allDrives)(
  '$type: files are listed in pages, played, and known to be gone',
  async ({ type, api }) => {
    const source = await at.signIn(type);
    // With the song, the text and the subfolder these make 233 entries, which at 100 a page takes
    // three pages.
    const names = Array.from({ length: 230 }, (_, index) => `很多/${index + 1}.mkv`);
    await at.addFiles(api, [...names, '很多/一首歌.mp3', '很多/说明.txt', '很多/子目录/']);
    const folder = inside(await named(source, first, '很多'));

    const sort = { field: 'name', order: 'asc' } as const;
    let page = await source.list(folder, { purpose: 'browse', sort, mark: null });
    expect(page.entries).toHaveLength(100);
    const seen = [...page.entries];
    while (page.next !== null) {
      page = await source.list(folder, { purpose: 'browse', sort, mark: page.next });
      seen.push(...page.entries);
    }
    // A driver with an `order` leaves sorting to whoever lists, and that can be done only with all
    // pages at hand.
    const shown = source.order ? seen.toSorted(source.order(sort)) : seen;
    expect(shown).toHaveLength(233);
    // Folders come first and numbers count by value; as plain text, `10.mkv` would stand before
    // `2.mkv`.
    expect(shown.slice(0, 3).map(({ name }) => name)).toEqual(['子目录', '1.mkv', '2.mkv']);

    const newest = {
      purpose: 'browse',
      mark: null,
      sort: { field: 'time', order: 'desc' },
    } as const;
    const { entries } = await source.list(folder, newest);
    // Only the first page is read and `order` is not applied, so the drive itself must bring the
    // newest to the front. `说明.txt` is the last file in the list that was added.
    const [latest] = entries.filter(({ isDirectory }) => !isDirectory);
    expect(latest!.name).toBe('说明.txt');

    const kinds = new Map(shown.map((entry) => [entry.name, entry]));
    expect(kinds.get('7.mkv')).toMatchObject({ isVideo: true, isAudio: false, isDirectory: false });
    expect(kinds.get('一首歌.mp3')).toMatchObject({ isVideo: false, isAudio: true });
    expect(kinds.get('说明.txt')).toMatchObject({ isVideo: false, isAudio: false });

    const film = kinds.get('7.mkv')!;
    const row = { path: `${type}://很多/7.mkv`, thirdPartId: film.thirdPartId, connectionId: null };
    const address = (await source.playAddress(row))!;
    const headers = await source.headers?.(row);
    expect(await statusOf({ url: address, headers })).toBe(200);
    // Without a download address the play address is checked again.
    const { url = address } = (await source.downloadAddress?.(row)) ?? {};
    expect(await statusOf({ url, headers })).toBe(200);
    const song = await source.open(kinds.get('一首歌.mp3')!, { folder, key: '' });
    expect(await statusOf(song as Address)).toBe(200);
    expect(await source.isGone(row)).toBe(false);
    // Deleted behind the driver's back: the same row must now give another answer, so the earlier
    // one may not be reused.
    await fetch(`${at.host.settings[api]}/standin/files?path=很多/7.mkv`, { method: 'DELETE' });
    expect(await source.isGone(row)).toBe(true);
  },
);

test('a video of the Guangya drive goes on where the library knows that it was left', async () => {
  const source = await at.signIn('guangya');
  const film = (await readWholeFolder(source, first))[0]!;
  const video = { ...film, name: 'a.mkv', isVideo: true, thirdPartId: 'new' };
  const path = 'guangya://电影/a.mkv';
  const open = async () => {
    const request = await source.open(video, { folder: first, key: path });
    return request && 'media' in request ? request.media : null;
  };
  expect(await open()).toMatchObject({
    path,
    thirdPartId: 'new',
    mediaType: 'movie',
    title: 'a.mkv',
  });
  // The library's row is found by its path although its id is another: `mediaId` and title come
  // from the row, while the id of the entry replaces `old`.
  const row = { path, thirdPartId: 'old', mediaId: 7, title: '甲', scraperType: 'guangya' };
  await at.repository.saveScraperMediaEntityList([ScraperMediaEntity.create(row)]);
  expect(await open()).toMatchObject({ path, thirdPartId: 'new', mediaId: 7, title: '甲' });
});

test.each(allDrives)('$type: a page refused for speed is asked for again', async (drive) => {
  const source = await at.signIn(drive.type);
  // One refusal only, so the second try is served and the caller sees no error.
  await at.control(drive.api).setFault({ path: drive.listing, times: 1, ...drive.tooFast });
  expect((await readWholeFolder(source, first)).length).toBeGreaterThan(0);
});

test.each(drives)('$type: an expired login is renewed once for all who met it', async (drive) => {
  const { type, api, ask, path } = drive;
  const source = await at.signIn(type);
  // One expired answer for each of the three questions; their repeats after the renewal get
  // through.
  await at.control(api).setFault({ path, expired: true, times: 3 });
  const backend = at.control('mediaApiAddress');
  // Earlier renewals would spoil the count.
  await backend.forgetRequests();
  await Promise.all([1, 2, 3].map(() => ask(source)));
  const renewals = await backend.requests({ path: '/mediaplay/user/getAccountToken' });
  expect(renewals).toHaveLength(1);
  expect(dialogHost.toasts).toEqual([]);
});

test.each(drives)('$type: a login that has ended is said once', async (drive) => {
  const { type, ask, path, login } = drive;
  const source = await at.signIn(type);
  const api = at.control(drive.api);
  await api.setFault({ path, expired: true });
  // The envelope succeeds, but the inner code is not among those to try later, so
  // `fetchDriveToken` calls it refused.
  const ended = { code: 200, data: { state: 0, code: 40140116, message: '授权已过期' } };
  const backend = at.control('mediaApiAddress');
  await backend.setFault({ path: '/mediaplay/user/getAccountToken', body: ended });
  const answers = await Promise.allSettled([1, 2, 3].map(() => ask(source)));
  expect(answers.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected']);
  // Asked once more while the sign-in page is open: it fails again but adds no toast and no page,
  // since `isExpired` then starts no renewal.
  await expect(ask(source)).rejects.toThrow();
  expect(dialogHost.toasts).toHaveLength(1);
  expect(appRouter.entries.map(({ route }) => route.name)).toEqual(['Hub', login]);
  expect((await at.repository.driveLogin(type).get()) === null).toBe(drive.forgetsRefused ?? false);
  await Promise.all([api.clearFaults(), backend.clearFaults()]);
});

test.each(drives)('$type: a backend that is down ends no login', async (drive) => {
  const { type, api, ask, path } = drive;
  const source = await at.signIn(type);
  await at.control(api).setFault({ path, expired: true });
  const backend = at.control('mediaApiAddress');
  // A code from 500 up counts as a backend that is down, so even guangya, which forgets refused
  // logins, keeps its own.
  await backend.setFault({ path: '/mediaplay/user/getAccountToken', code: 502, msg: '维护中' });
  await Promise.allSettled([1, 2, 3].map(() => ask(source)));
  expect(dialogHost.toasts.map(({ text }) => text)).toEqual([expect.stringMatching(/维护中$/)]);
  expect(appRouter.entries).toHaveLength(1);
  expect(await at.repository.driveLogin(type).get()).not.toBeNull();
  await Promise.all([at.control(api).clearFaults(), backend.clearFaults()]);
  // Both servers answer again but for one expired login; the same source must renew and succeed,
  // so the failure before has ended nothing.
  await at.control(api).setFault({ path, expired: true, times: 1 });
  await ask(source);
});
