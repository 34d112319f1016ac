import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { DriveType } from '../../app/app-user-id-manager';
import { appRouter } from '../../app/navigator';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { PlayRequest, SourceDriver, SourceEntry } from '../source-driver';
import { startDrives, type TestDrives } from '../testing/drive-fixture';
import { readWholeFolder } from '../whole-folder';

/** What all drives promise, over their stand-ins; a new drive is a line. */
interface Drive {
  readonly type: DriveType;
  /** The setting with the address of its API, and where that lists folders. */
  readonly api: string;
  readonly list: string;
}
const drives: Drive[] = [{ type: '115', api: 'pan115ApiAddress', list: '/open/ufile/files' }];
/** These renew their logins themselves (see `direct-login-rules.test.ts`). */
const directDrives: Pick<Drive, 'type' | 'api'>[] = [
  { type: 'aliyun', api: 'aliyunApiAddress' },
  { type: 'baidu', api: 'baiduApiAddress' },
];

let at: TestDrives;
beforeAll(async () => {
  at = await startDrives();
});
afterAll(() => at.close());
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  appRouter.findPage = () => ({ createState: () => null, view: () => null });
  void appRouter.replaceAll({ name: 'Hub', args: {} });
  dialogHost.toasts = [];
});

const first = { connectionId: '', thirdPartId: null };
const inside = ({ thirdPartId }: SourceEntry) => ({ connectionId: '', thirdPartId });
const named = async (source: SourceDriver, folder: typeof first, name: string) =>
  (await readWholeFolder(source, folder)).find((entry) => entry.name === name)!;

type Address = Extract<PlayRequest, { url: string }>;
const statusOf = async ({ url, headers }: Address) =>
  (await fetch(url, { method: 'HEAD', headers })).status;

test.each([...drives, ...directDrives])(
  '$type: files are listed in pages, played, and known to be gone',
  async ({ type, api }) => {
    const source = await at.signIn(type);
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
    const shown = source.order ? seen.toSorted(source.order(sort)) : seen;
    expect(shown).toHaveLength(233);
    expect(shown.slice(0, 3).map(({ name }) => name)).toEqual(['子目录', '1.mkv', '2.mkv']);

    const kinds = new Map(shown.map((entry) => [entry.name, entry]));
    expect(kinds.get('7.mkv')).toMatchObject({ isVideo: true, isAudio: false, isDirectory: false });
    expect(kinds.get('一首歌.mp3')).toMatchObject({ isVideo: false, isAudio: true });
    expect(kinds.get('说明.txt')).toMatchObject({ isVideo: false, isAudio: false });

    const film = kinds.get('7.mkv')!;
    const row = { path: `${type}://很多/7.mkv`, thirdPartId: film.thirdPartId, connectionId: null };
    const address = (await source.playAddress(row))!;
    expect(await statusOf({ url: address, headers: await source.headers?.(row) })).toBe(200);
    const song = await source.open(kinds.get('一首歌.mp3')!, folder);
    expect(await statusOf(song as Address)).toBe(200);
    expect(await source.isGone(row)).toBe(false);
    await fetch(`${at.host.settings[api]}/standin/files?path=很多/7.mkv`, { method: 'DELETE' });
    expect(await source.isGone(row)).toBe(true);
  },
);

const look = (source: SourceDriver) =>
  source.list(first, { purpose: 'browse', sort: null, mark: null });

test.each(drives)('$type: an expired login is renewed once for all who met it', async (drive) => {
  const source = await at.signIn(drive.type);
  await at.control(drive.api).setFault({ path: drive.list, expired: true, times: 3 });
  const backend = at.control('mediaApiAddress');
  await backend.forgetRequests();
  const pages = await Promise.all([1, 2, 3].map(() => look(source)));
  expect(pages.map(({ entries }) => entries.length > 0)).toEqual([true, true, true]);
  const renewals = await backend.requests({ path: '/mediaplay/user/getAccountToken' });
  expect(renewals).toHaveLength(1);
  expect(dialogHost.toasts).toEqual([]);
});

test.each(drives)('$type: a login that has ended is said once', async ({ type, api, list }) => {
  const source = await at.signIn(type);
  const drive = at.control(api);
  await drive.setFault({ path: list, expired: true });
  const ended = { code: 200, data: { state: 0, code: 40140116, message: '授权已过期' } };
  const backend = at.control('mediaApiAddress');
  await backend.setFault({ path: '/mediaplay/user/getAccountToken', body: ended });
  const pages = await Promise.allSettled([1, 2, 3].map(() => look(source)));
  expect(pages.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected']);
  await expect(look(source)).rejects.toThrow();
  expect(dialogHost.toasts).toHaveLength(1);
  expect(appRouter.entries.map(({ route }) => route.name)).toEqual(['Hub', 'Pan115LoginRoute']);
  await Promise.all([drive.clearFaults(), backend.clearFaults()]);
});
