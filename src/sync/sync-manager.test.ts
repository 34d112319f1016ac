/*
 * Runs whole refreshes on phones that share one backend, and checks which films stay, go or come
 * in and what the toasts say. The tests make drives and shares fail through faults, replaced host
 * calls or queued answers, since a source that does not answer must not cost the user his films.
 * Phones are started anew for each test and closed after it, while the toast spy is made once for
 * all tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AppUserIdManager } from '../app/app-user-id-manager';
import { SmbConnectionEntity } from '../database/connections/smb-connection-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { HostError } from '../host/host';
import { withTitle } from '../library/corrections/corrected-row';
import { sourceTypeOf } from '../sources/media-path-key';
import { ZelDeviceUtils } from '../sources/shares/zel-device-utils';
import { serveShares } from '../sources/testing/share-host';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { type Phone, type Phones, startPhones } from './testing/phones';

let phones: Phones;
beforeEach(async () => {
  for (const method of ['log', 'error', 'warn', 'debug', 'info'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  phones = await startPhones();
});
afterEach(() => phones.close());

/**
 * Calls pile up here, those of earlier scans too, so a test that reads them clears the spy right
 * before its refresh.
 */
const toasts = vi.spyOn(dialogHost, 'showToast').mockImplementation(() => {});

test('a refresh finds new films and takes out gone ones, on all phones', async () => {
  const first = await phones.openPhone();
  await first.signIn('baidu');
  await first.scan('baidu', '电影');
  const films = await first.films();
  const second = await phones.openPhone();
  await second.start();
  // The folder chosen on the first phone may arrive after start() has returned, so the drive is
  // not changed until it is here.
  await vi.waitFor(async () => {
    expect(await second.trackers.getFolders('baidu', '')).toHaveLength(1);
  });

  const [gone] = films;
  await phones.removeFile('baiduApiAddress', gone!.slice('baidu://'.length));
  await phones.addFiles('baiduApiAddress', ['电影/新片/长夜守望者.2024.mkv']);
  const after = [...films.slice(1), 'baidu://电影/新片/长夜守望者.2024.mkv'].sort();
  toasts.mockClear();
  await second.refresh();
  expect(await second.films()).toEqual(after);
  // Flattened, so a second argument to a toast would show up here too.
  expect(toasts.mock.calls.flat()).toEqual([
    '正在同步百度网盘文件...',
    '百度网盘同步完成，清理了 1 个失效文件',
  ]);

  // The start alone has to bring the first phone level with the second; the refresh after it must
  // then change nothing.
  await first.start();
  expect(await first.films()).toEqual(after);
  await first.refresh();
  expect(await first.films()).toEqual(after);
});

test('what another phone removes and corrects while this one asks about the same films stays so', async () => {
  const first = await phones.openPhone();
  await first.signIn('baidu');
  await first.scan('baidu', '电影');
  const known = await first.films();
  const second = await phones.openPhone();
  await second.start();
  const names = ['春之歌', '夏之歌', '秋之歌'].map((name) => `电影/新片/${name} (2020).mkv`);
  await phones.addFiles('baiduApiAddress', names);
  const [removed, corrected, other] = names.map((name) => `baidu://${name}`);
  const titleOf = async ({ repository }: Phone) =>
    (await repository.getScraperMediaByPath(corrected!))?.title;

  const ask = second.backend.scraperMedia;
  // Only the first question is held up. While it waits, the first phone finds the same films,
  // removes one and corrects another, so the second goes on with a refresh that began before all
  // this.
  vi.spyOn(second.backend, 'scraperMedia').mockImplementationOnce(async (...question) => {
    first.use();
    await first.refresh();
    const { repository } = first;
    const rows = await repository.getScraperMediaByPaths([removed!, corrected!, known[0]!]);
    const byPath = new Map(rows.map((row) => [row.path, row]));
    await repository.removeTitle(byPath.get(removed!)!);
    // The corrected film takes the title of a known one, which is what both phones are compared
    // with at the end.
    const title = withTitle(byPath.get(corrected!)!, byPath.get(known[0]!)!);
    await repository.correctMedia([title]);
    const media = phones.control('mediaApiAddress');
    // The correction has to reach the backend before the held question goes on, or the two would
    // not cross in the order that is tested.
    await media.waitFor({ path: '/mediaplay/media/updateScraperResults' });
    second.use();
    return ask(...question);
  });
  await second.refresh();
  await first.start();
  for (const phone of [first, second]) {
    expect(await phone.films()).toEqual([...known, corrected!, other!].sort());
    expect(await titleOf(phone)).toBe(
      (await first.repository.getScraperMediaByPath(known[0]!))!.title,
    );
  }
});

test('nothing is gone because a drive does not answer', async () => {
  const phone = await phones.openPhone();
  await phone.signIn('baidu');
  await phone.scan('baidu', '电影');
  const films = await phone.films();
  const drive = phones.control('baiduApiAddress');
  // An error status, a cut connection, and an answer that carries an error number in its body:
  // none of them says that a film is missing.
  for (const fault of [{ status: 500 }, { cut: true }, { body: { errno: -9 } }]) {
    await drive.setFault({ path: '/*', ...fault });
    await phone.refresh();
    await drive.clearFaults();
    expect(await phone.films()).toEqual(films);
  }
});

test('a silent drive is asked for one of 300 films; the others go on, and the end names it', async () => {
  const phone = await phones.openPhone();
  await phone.signIn('123');
  await phone.signIn('baidu');
  const silent = phones.control('pan123ApiAddress').address;
  // Dated after the sign-ins, because films older than the login are left alone and the drives
  // would not be asked for them.
  const later = Date.now() + 5;
  const names = Array.from({ length: 300 }, (_, index) => `123://${index + 1}.mkv`);
  const films = names.map((name, index) => film(name, `${index + 1}`, later));
  await phone.repository.saveScraperMediaEntityList([
    ...films,
    film('baidu://gone.mkv', '404', later),
  ]);

  const asked: string[] = [];
  const { http } = phone.host;
  // Taken before the spy replaces the method, and bound because it is called without its object
  // below.
  const request = http.request.bind(http);
  vi.spyOn(http, 'request').mockImplementation(async (question) => {
    if (!question.url.startsWith(silent)) return request(question);
    asked.push(new URL(question.url).pathname);
    // The host waits for thirty seconds.
    await new Promise((resolve) => setTimeout(resolve, 30));
    throw new HostError('timeout');
  });
  toasts.mockClear();
  await phone.refresh();
  // One film is asked for, then one list, and after that the silent drive is left in peace: the
  // other 299 films cost no wait.
  expect(asked).toEqual(['/api/v1/file/detail', '/api/v1/file/list']);
  expect(await phone.films()).toEqual(names.toSorted());
  expect(toasts.mock.calls.map(([text]) => text)).toEqual([
    '正在同步123网盘文件...',
    '正在同步百度网盘文件...',
    '百度网盘同步完成，清理了 1 个失效文件',
    '没有回答，这次没有检查: 123网盘',
  ]);
});

test('a film of another account is none of this login’s business', async () => {
  const phone = await phones.openPhone();
  await phone.signIn('baidu');
  await phone.repository.saveScraperMediaEntityList([film('baidu://a.mkv', '404', Date.now() - 5)]);
  // The account changes after a.mkv was stored, so that film stays although the drive lacks it.
  // b.mkv is dated 5 ms ahead, belongs to the new login and goes.
  await AppUserIdManager.setAppUserIdByType('baidu', 'other');
  await phone.refresh();
  expect(await phone.films()).toEqual(['baidu://a.mkv']);
  await phone.repository.saveScraperMediaEntityList([film('baidu://b.mkv', '405', Date.now() + 5)]);
  await phone.refresh();
  expect(await phone.films()).toEqual(['baidu://a.mkv']);
});

test('a share: gone files leave only while it answers', async () => {
  const phone = await phones.openPhone();
  const share = { id: 's', name: 'NAS', ip: 'nas', sharePath: '/films', createdAt: 1 };
  await phone.repository.saveSmbConnection(SmbConnectionEntity.create(share));
  // The last file only shares the beginning of its path with the chosen folder "/films"; it must
  // never come in.
  const files = ['/films/new/一个.2020.mkv', '/films/old.mkv', '/films-2/next.mkv'];
  const server = serveShares(phone.host, files);
  const folder = { scraperType: 'samba', connectionId: 's', folderId: '/films', folderPath: '' };
  await phone.trackers.trackFolder({ ...folder, folderName: 'films' });
  const place = { scraperType: 'samba', connectionId: 's' };
  const [kept, gone] = ['/films/old.mkv', '/films/gone.mkv'].map((path) => ({
    ...film(`samba://s${path}`, path, 1),
    ...place,
  }));
  await phone.repository.saveScraperMediaEntityList([kept!, gone!]);

  server.failure = new HostError('unreachable', 'no route');
  await phone.refresh();
  server.failure = null;
  // It goes away while it is asked: every file seems to be missing, and then the share itself.
  const answers = [true, true, false, false];
  const { isSmbOrNfsFileExits } = ZelDeviceUtils;
  const asked = vi.spyOn(ZelDeviceUtils, 'isSmbOrNfsFileExits');
  // Each question takes one answer from the queue, and the real function replies once it is empty.
  // A queued false counts as an answer, since ?? passes over undefined only.
  asked.mockImplementation(async (address) => answers.shift() ?? isSmbOrNfsFileExits(address));
  // The new film stays out during the refreshes on the mobile network and comes in at the last
  // one, on wifi.
  phone.host.networkKinds = ['mobile'];
  await phone.refresh();
  // The share answers, but its disk is not there: nothing is in it.
  answers.push(true, false, true);
  await phone.refresh();
  phone.host.networkKinds = ['wifi'];
  // The empty queue proves that the planned answers were all used; with some left over, the
  // refreshes would not have met the failures meant for them.
  expect([await phone.films(), answers]).toEqual([[gone!.path, kept!.path], []]);

  await phone.refresh();
  // Now that the share answers truly, gone.mkv leaves, even with its createdAt of 1.
  expect(await phone.films()).toEqual(['samba://s/films/new/一个.2020.mkv', kept!.path]);
});

const film = (path: string, thirdPartId: string, createdAt: number) =>
  ScraperMediaEntity.create({
    path,
    thirdPartId,
    createdAt,
    scraperType: sourceTypeOf(path),
    mediaType: 'unknown',
  });
