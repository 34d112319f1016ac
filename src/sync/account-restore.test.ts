/*
 * Runs several phones of one user against the same simulated backend and drives, and checks what a
 * start brings over, removes or leaves alone. A test usually changes something on one phone,
 * starts another and compares their films, songs, favourites or logins. Reports reach the backend
 * in their own time, so tests wait for them where the next step depends on it. Faults set on a
 * service stay until they are cleared or have been used up. After a second phone was opened,
 * `use()` comes before further work on the first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AppUserIdManager } from '../app/app-user-id-manager';
import { scraperMusicVo } from '../backend/music-results';
import { ScraperMediaFavoriteEntity } from '../database/favourites/scraper-media-favorite-entity';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { sourceKind } from '../sources/accounts/source-kinds';
import { type Phones, startPhones } from './testing/phones';

let phones: Phones;
beforeEach(async () => {
  // The code under test prints a lot, also in the failures that are provoked here.
  for (const method of ['log', 'error', 'warn', 'debug', 'info'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  // Each test gets its own set, so no account, film or fault passes from one to the next.
  phones = await startPhones();
});
afterEach(() => phones.close());

test('a second phone becomes the same one, and removals reach it', async () => {
  const first = await phones.openPhone();
  await first.signIn('115');
  await first.scan('115', '电影');
  const films = await first.films();
  expect(films).toHaveLength(3);
  // Three films for three fates: one becomes a favourite, one gets a history, one is removed
  // later.
  const [liked, played, removed] = films as [string, string, string];
  const { repository } = first;
  await repository.insertFavorite(
    ScraperMediaFavoriteEntity.create({ mediaPath: liked, createdAt: 5 }),
  );
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: played, watchedAt: 7, watchDuration: 90_000 }),
  );
  // Saving does not wait for the backend. A second phone started too early would find neither the
  // favourite nor the history, so both totals must be 1 first.
  await vi.waitFor(async () => {
    const { data } = await first.backend.getMediaHistoryPage({ page: 1, pageSize: 1 });
    const likes = await first.backend.getMediaFavoritePage({ page: 1, pageSize: 1 });
    expect([data.total, likes.data.total]).toEqual([1, 1]);
  });

  const second = await phones.openPhone();
  await second.start();
  expect(await second.repository.driveLogin('115').get()).not.toBeNull();
  expect(await second.films()).toEqual(films);
  expect(await second.repository.isFavorite(liked)).toBe(true);
  const history = await second.repository.getScraperMediaHistoryWithPath(played);
  expect(history?.history.watchDuration).toBe(90_000);
  // The followed folders may arrive after `start` has ended, hence the waiting.
  await vi.waitFor(async () => {
    expect(await second.trackers.getFolders('115', '')).toMatchObject([
      { name: '电影', above: '' },
    ]);
  });

  first.use();
  const media = (await repository.getScraperMediaByPath(removed))!;
  // One row is removed and none is left over, so the entry is gone completely before the second
  // phone looks.
  expect(await repository.removeTitle(media)).toEqual({ count: 1, left: 0 });
  const left = await first.films();
  expect(left).not.toContain(removed);
  await second.start();
  expect(await second.films()).toEqual(left);

  // This time the whole source goes, not one film: the second phone must lose both the login and
  // the films that came from it.
  first.use();
  const [drive] = await sourceKind('115')!.connected(repository);
  await first.removal.remove(drive!);
  await second.start();
  expect([await second.repository.driveLogin('115').get(), await second.films()]).toEqual([
    null,
    [],
  ]);
  // Nor does it come back from there.
  await first.start();
  expect(await repository.driveLogin('115').get()).toBeNull();
});

test('a phone that opens while another removes and corrects films misses none', async () => {
  const first = await phones.openPhone();
  await first.signIn('115');
  // Enough films for the list to take several pages, since the changes below happen at pages 2 and
  // 3.
  const names = Array.from({ length: 250 }, (_, index) => `片库/夜${index + 1}年.mkv`);
  await phones.addFiles('pan115ApiAddress', names);
  await first.scan('115', '片库');
  const films = await first.films();
  expect(films).toHaveLength(250);
  const appUserId = (await AppUserIdManager.getAppUserIdByType('115'))!;
  const account = { scraperType: '115', appUserId };
  // Keyed by the page before which the change happens. A removal moves later rows up by one, so
  // plain paging would skip the row that slid from the next page onto one already read. A new
  // report may move a row in the list as well.
  const change = {
    2: () => {
      const query = { ...account, operateType: 'delete', deviceType: 'phone' };
      return first.backend.deleteScraperResults(query, [films[0]!]);
    },
    3: async () => {
      const row = (await first.repository.getScraperMediaByPath(films[1]!))!;
      return first.media.report([row.path], { scraperType: '115', connectionId: null });
    },
  };

  // Each round takes a new phone, which has none of the films yet and must read the whole list.
  for (const page of [2, 3] as const) {
    const second = await phones.openPhone();
    // Taken before the spy replaces it, or the mock would call itself.
    const ask = second.backend.getScraperResults;
    const asked = vi.spyOn(second.backend, 'getScraperResults');
    asked.mockImplementation(async (query, options) => {
      // The count includes the present call, so this holds only if page 2 is the second request,
      // or page 3 the third. Should the list be read again later, the change is not repeated.
      if (query.page === page && asked.mock.calls.length === page) await change[page]();
      return ask(query, options);
    });
    await second.start();
    const found = new Set(await second.films());
    // The first film was deleted in round one and is left out. Only missing films count here; a
    // surplus one would not fail the test.
    expect(films.slice(1).filter((path) => !found.has(path))).toEqual([]);
  }
});

test('a drive that has not said whose login it is reaches the other phones later', async () => {
  const first = await phones.openPhone();
  const drive = phones.control('baiduApiAddress');
  // One cut connection is enough: the login fails, but later requests get through and the scan
  // finds its films.
  await drive.setFault({ path: '/rest/2.0/xpan/nas', cut: true, times: 1 });
  await expect(first.signIn('baidu')).rejects.toThrow();
  await first.scan('baidu', '电影');
  const films = await first.films();
  expect(films).toHaveLength(3);
  await first.start();
  await first.refresh();

  const second = await phones.openPhone();
  // The films can be handed on only once the account is known, so the second phone starts again
  // until they are there.
  await vi.waitFor(async () => {
    await second.start();
    expect(await second.films()).toEqual(films);
  });
});

test('songs go with their source on all phones, also after a log-out, and stay away', async () => {
  const first = await phones.openPhone();
  await first.signIn('115');
  const appUserId = (await AppUserIdManager.getAppUserIdByType('115'))!;
  const song = ScraperMusicEntity.create({ path: '115://音乐/海.mp3', scraperType: '115' });
  await first.repository.insertScraperMusic(song);
  const row = scraperMusicVo({ ...song, connectionId: appUserId });
  // Told to the backend directly, without a scan, so that the other phones can receive the song.
  await first.backend.reportScraperMusicResults({ scraperType: '115', appUserId }, [row]);

  const second = await phones.openPhone();
  const loggedOut = await phones.openPhone();
  const all = [first, second, loggedOut];
  const songs = () =>
    Promise.all(
      all.map(async ({ repository }) => (await repository.getAllScraperMusic(-1)).length),
    );
  await second.start();
  await loggedOut.start();
  // The log-out clears the login but not the song, as the next line shows. This phone then has a
  // song without an owner, the case for which `removeSource` looks at accounts and logins.
  await loggedOut.repository.deleteAllDatabaseData();
  expect(await songs()).toEqual([1, 1, 1]);

  first.use();
  const [drive] = await sourceKind('115')!.connected(first.repository);
  await first.removal.remove(drive!);
  // Two rounds over all three phones: the first spreads the removal, the second would show a song
  // that some phone had brought back.
  for (const phone of [...all, ...all]) await phone.start();
  expect(await songs()).toEqual([0, 0, 0]);
});

test('songs that were played keep their order over a start', async () => {
  const phone = await phones.openPhone();
  const { repository, backend } = phone;
  const paths = ['a', 'b', 'c'];
  for (const path of paths) {
    await repository.insertScraperMusic(ScraperMusicEntity.create({ path, scraperType: 'nfs' }));
    // The plays are told to the backend alone, so the order can reach the repository only through
    // `start`.
    await backend.saveOrUpdateMusicHistory({ mediaPath: path, type: 'nfs', appUserId: 'n' });
  }
  await phone.start();
  // The latest play comes first: a, b, c turns into c, b, a.
  expect((await repository.getHistoryMusic()).map(({ path }) => path)).toEqual(paths.toReversed());
});

test('what this phone removed and the user chose again stays', async () => {
  const phone = await phones.openPhone();
  await phone.signIn('115');
  await phone.scan('115', '电影');
  const films = await phone.films();
  const media = (await phone.repository.getScraperMediaByPath(films[0]!))!;
  await phone.repository.removeTitle(media);
  // One film was removed by itself and now its folder goes too, so the log holds two kinds of
  // removal by this phone.
  await phone.repository.removeFromLibrary(
    { scraperType: '115', connectionId: null, isReported: true },
    ['115://电影'],
  );
  await phone.start();
  expect(await phone.films()).toEqual([]);
  await phone.scan('115', '电影');
  // Started twice, because the phone's own removals must not count against it on a later start
  // either.
  await phone.start();
  await phone.start();
  expect(await phone.films()).toEqual(films);

  // The next removal comes from elsewhere.
  const other = await phones.openPhone();
  await other.start();
  // The same film that this phone removed before. Its own earlier removal must not hide this one,
  // so two of the three films remain.
  await other.repository.removeTitle(media);
  await phone.start();
  expect(await phone.films()).toEqual(films.slice(1));
});

test('a backend that fails takes nothing away, and a newer login stays', async () => {
  const phone = await phones.openPhone();
  const media = phones.control('mediaApiAddress');
  await phone.signIn('baidu');
  await phone.scan('baidu', '电影');
  const [liked] = await phone.films();
  const favorite = ScraperMediaFavoriteEntity.create({ mediaPath: liked!, createdAt: 5 });
  // The last check relies on the backend not having this favourite.
  await phone.repository.insertFavoriteList([favorite]);

  // Two ways to fail: the reading calls answer with a body that says no, the sharing call with an
  // HTTP status of 500.
  const refusal = { code: 500, success: false, msg: '系统繁忙', data: null };
  await media.setFault({ path: '/mediaplay/media/get*', body: refusal });
  const login = phone.repository.driveLogin('baidu');
  await media.setFault({ path: '/mediaplay/user/addResourceLibraryAccount', status: 500 });
  await login.save('newest', 'r', 60);
  const appUserId = (await AppUserIdManager.getAppUserIdByType('baidu'))!;
  // Shares an empty configuration beside the newer login. The backend must end up with 'newest',
  // not with this one.
  phone.repository.shareAccount({ configInfo: '{}', type: 'baidu', appUserId });
  await phone.start();
  // A refused list looks empty, yet must not be taken for a user without favourites.
  expect(await phone.repository.isFavorite(liked!)).toBe(true);
  expect(await phone.films()).toContain(liked);
  expect(await login.get()).toMatchObject({ accessToken: 'newest' });

  // Once it is well again, it takes the newest login, and the list of favourites counts.
  await media.clearFaults();
  await phone.start();
  const { data } = await phone.backend.getUserInfo();
  expect(data.data!.accounts![0]!.accountInfoList![0]!.configInfo).toContain('newest');
  expect(await phone.repository.isFavorite(liked!)).toBe(false);
});

test('rows count whatever the code of their answer; an empty answer needs a success', async () => {
  const first = await phones.openPhone();
  await first.signIn('115');
  await first.scan('115', '电影');
  const films = await first.films();
  const [liked, removed] = films as [string, string];
  await first.repository.insertFavorite(
    ScraperMediaFavoriteEntity.create({ mediaPath: liked, createdAt: 5 }),
  );
  // The second phone can see the favourite only after the backend has it.
  await phones.control('mediaApiAddress').waitFor({ path: '/mediaplay/media/saveOrUpdate*' });

  const second = await phones.openPhone();
  for (const list of ['getScraperResults', 'getMediaFavoritePage', 'getUserOperateLogs'] as const) {
    // Kept from before the spy, which calls it for the real rows.
    const ask = second.backend[list] as (...args: unknown[]) => Promise<{ data: object }>;
    vi.spyOn(second.backend, list).mockImplementation((async (...args: unknown[]) => {
      const answer = await ask(...args);
      // Only the inner code and success flag change; the rows stay as the backend gave them.
      return { ...answer, data: { ...answer.data, code: 0, success: null } };
    }) as never);
  }
  await second.start();
  expect([await second.films(), await second.repository.isFavorite(liked)]).toEqual([films, true]);

  first.use();
  await first.repository.removeTitle((await first.repository.getScraperMediaByPath(removed))!);
  // It was the only favourite, so the list is now empty, and without a success it proves nothing.
  // The removed film differs: its entry in the log is a row, and rows count.
  await first.backend.deleteMediaFavorite({ mediaPath: liked, deleteFlag: 1 });
  await second.start();
  expect(await second.films()).toEqual(await first.films());
  expect(await second.repository.isFavorite(liked)).toBe(true);
});

test('an account that may be of somebody else gets no source, no find and no renewed login', async () => {
  const phone = await phones.openPhone();
  const media = phones.control('mediaApiAddress');
  await phone.signIn('baidu');
  // The films are found but cannot be told, so the phone still has something to report when the
  // user changes.
  await media.setFault({ path: '/mediaplay/media/reportScraperResults', status: 500 });
  await phone.scan('baidu', '电影');
  await media.clearFaults();
  // Forgets what was asked so far, so that `told` shows only what follows.
  await media.forgetRequests();
  const told = async () =>
    (await media.requests()).map(({ path }) => path).filter((path) => /\/(add|report)/.test(path));

  const body = { code: 200, data: { userName: 'somebody', accounts: [] } };
  await media.setFault({ path: '/mediaplay/user/getUserInfo', body });
  // The drive calls the login expired once, which gives the phone a renewed login that it must
  // keep to itself.
  await phones.control('baiduApiAddress').setFault({ path: '/rest/*', expired: true, times: 1 });
  await phone.start();
  await phone.refresh();
  expect(await told()).toEqual([]);

  // The owner is back, and his other phones get all of it.
  await media.clearFaults();
  await phone.start();
  await media.waitFor({ path: '/mediaplay/media/reportScraperResults' });
  const login = await phone.repository.driveLogin('baidu').get();
  const second = await phones.openPhone();
  await second.start();
  expect(await second.films()).toHaveLength(3);
  await second.refresh();
  // Equal refresh tokens show that the renewed login went through the backend to the second phone.
  expect(await second.repository.driveLogin('baidu').get()).toMatchObject({
    refreshToken: login!.refreshToken,
  });
});

test('a log-out ends what still runs, and leaves nothing for the next user', async () => {
  const first = await phones.openPhone();
  await first.signIn('baidu');
  await first.scan('baidu', '电影');
  const second = await phones.openPhone();
  const media = phones.control('mediaApiAddress');
  // The delay keeps the list on its way long enough for the log-out to fall in between.
  await media.setFault({ path: '/mediaplay/media/getScraperResults', delay: 300 });
  const asked = vi.spyOn(second.backend, 'getScraperResults');
  const started = second.start();
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  // A copy, since comparing the live map with itself would prove nothing.
  const before = new Map(second.host.preferenceValues);
  second.session.close();
  // The start has to end without an error, and the late answer must write neither films nor
  // preferences.
  await started;
  expect(await second.films()).toEqual([]);
  expect(second.host.preferenceValues).toEqual(before);
});
