/*
 * Lets several phones work against one controllable backend and checks what each holds after
 * removals, corrections and added sources. A test acts on one phone, restarts it or another with
 * `start()`, and compares their films, histories or connections. `phones.control()` makes requests
 * fail, waits for them and counts them. When a test goes back to an earlier phone's repository, it
 * calls `use()` on that phone first. The later tables put the same work in the outbox with
 * `withoutBackend` and let it out on both `occasions`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { EmbyConnectionUpdatedEvent, ScraperMediaUpdatedEvent } from '../app/events';
import { Scope } from '../base/scope';
import { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { removeFromLibrary } from '../explorer/library-removal';
import { correctMatch } from '../library/corrections/correct-match';
import { titleRow } from '../library/corrections/corrected-row';
import { HistoryState } from '../library/history/history-state';
import { MediaDataState } from '../library/statistics/media-data-state';
import { sourceKind } from '../sources/accounts/source-kinds';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { type Phone, type Phones, startPhones } from './testing/phones';
import { openShareForm } from './testing/user-pages';

/**
 * Started anew for each test and closed after it, so that faults, requests and rows of one test do
 * not reach the next.
 */
let phones: Phones;
beforeEach(async () => {
  // Many tests provoke failures that the sync logs, which would bury the test report.
  for (const method of ['log', 'error', 'warn', 'debug', 'info'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  phones = await startPhones();
});
afterEach(() => phones.close());

/**
 * The key of the scanned folder 电影: the source's prefix, then the folder's name. The paths of its
 * films begin with this key and a slash.
 */
const FILMS = '115://电影';

/**
 * The folder holds three films to begin with, and counts further down build on that: three, and
 * five once two files have been added.
 */
async function phoneWithFilms(): Promise<Phone> {
  const phone = await phones.openPhone();
  await phone.signIn('115');
  await phone.scan('115', '电影');
  return phone;
}

/**
 * Only the repository and the trackers are handed over as the first argument. `as never` silences
 * the compiler, so if `removeFromLibrary` comes to read more of it, only a run will show.
 */
const removeFolder = ({ repository, trackers, sources }: Phone, key = FILMS) =>
  removeFromLibrary({ library: repository, trackers } as never, sources.of('115'), '', [key]);

/**
 * The library given here is empty and loads nothing, so the clearing is judged by the toasts and
 * by what the phones list afterwards.
 */
function emptyLibrary({ repository, backend, media }: Phone): Promise<void> {
  const library = { media: [], load: async () => {} };
  const services = { library, repository, scanner: media, api: backend };
  return new MediaDataState(services as never, new Scope()).clear();
}

// The first fault is an answer whose body says no, and the toast repeats its `msg`. The second is
// a bare HTTP status, and the toast names the number.
test.each([
  ['refuses', { body: { code: 500, success: false, msg: '系统繁忙', data: null } }, '系统繁忙'],
  ['fails', { status: 502 }, '服务器返回 502'],
])(
  'while the backend %s, large removals change nothing anywhere, and say so',
  async (_, fault, reason) => {
    const phone = await phoneWithFilms();
    const { repository } = phone;
    const films = await phone.films();
    const played = { mediaPath: films[0]!, watchedAt: 7, watchDuration: 90_000 };
    await repository.saveScraperMediaHistory(ScraperMediaHistoryEntity.create(played));
    const media = phones.control('mediaApiAddress');
    // The history entry must have reached the backend first, since the second phone is expected to
    // receive it from there.
    await media.waitFor({ path: '/mediaplay/media/saveOrUpdateMediaHistory' });
    await media.setFault({ path: '/mediaplay/media/delete*', ...fault });

    const history = new HistoryState(repository, new Scope());
    // Each key is the toast that is expected from all the works listed under it. Taking out a
    // folder names no reason, the two clearings do.
    const removals = {
      [`清空失败: ${reason}`]: [() => history.clear(), () => emptyLibrary(phone)],
      移出失败: [() => removeFolder(phone)],
    };
    for (const [text, works] of Object.entries(removals)) {
      for (const work of works) {
        // Emptied before each work, so that the toast of the one before cannot meet the
        // expectation.
        dialogHost.toasts = [];
        await work();
        expect(dialogHost.toast?.text).toBe(text);
      }
    }
    // No toast is looked for here: the caller gets the rejection itself.
    await expect(repository.clearAllMusicHistory(true)).rejects.toThrow();
    const isWhole = async (one: Phone) => {
      expect(await one.films()).toEqual(films);
      expect(await one.repository.getScraperMediaHistoryWithMedia()).toHaveLength(1);
    };
    // Checked three times: at once, after a restart with the faults gone, which shows that no
    // refused removal was kept to go out later, and on a new phone, which shows that the backend
    // has lost nothing.
    await isWhole(phone);
    await media.clearFaults();
    await phone.start();
    await isWhole(phone);
    const second = await phones.openPhone();
    await second.start();
    await isWhole(second);

    // The counterpart: the same removals work once the backend answers, so the checks above did
    // not pass merely because nothing is ever removed.
    phone.use();
    await history.clear();
    await emptyLibrary(phone);
    expect(dialogHost.toast?.text).toBe('清空成功');
    await phone.start();
    expect(await phone.films()).toEqual([]);
    const third = await phones.openPhone();
    await third.start();
    expect(await third.films()).toEqual([]);
    // The second phone had the entry already, so this shows a removal reaching a phone that must
    // delete something, while the third only had to receive nothing.
    await second.start();
    expect(await second.repository.getScraperMediaHistoryWithMedia()).toEqual([]);
  },
);

// The phone cannot tell whether the backend did the removal, so it keeps its three films. The log
// then lists that removal, and it must not pass for one that was already done here, or `apply`
// would skip its paths.
test('a removal whose answer is lost is done here at the next start', async () => {
  const phone = await phoneWithFilms();
  const media = phones.control('mediaApiAddress');
  await media.setFault({ path: '/mediaplay/media/deleteScraperResults', cutAfter: 1 });
  await removeFolder(phone);
  expect(await phone.films()).toHaveLength(3);
  await phone.start();
  expect(await phone.films()).toEqual([]);
});

// Both folders are removed but only 电影 is chosen again. The second phone has to take it as chosen
// to find the two added files: 3 + 2 = 5 films, none of them from 电视剧. The first phone must then
// accept these films although it once removed their folder itself.
test('a folder that was removed and chosen again gets its new films on all phones', async () => {
  const first = await phoneWithFilms();
  await first.scan('115', '电视剧');
  await removeFolder(first, '115://电视剧');
  await removeFolder(first);
  await first.scan('115', '电影');
  const second = await phones.openPhone();
  await second.start();
  await phones.addFiles('pan115ApiAddress', ['电影/新片/长夜守望者.2024.mkv', '电影/大雄兔.mkv']);
  await second.refresh();
  const films = await second.films();
  expect(films).toHaveLength(5);
  expect(films.every((path) => path.startsWith(`${FILMS}/`))).toBe(true);
  await first.start();
  expect(await first.films()).toEqual(films);
});

// The removal happens just before the question goes out, so the scan carries on with rows it
// gathered while the folder was still wanted.
test.each(['scraperMedia', 'reportScraperResults'] as const)(
  'a folder that is removed while a scan waits for %s stays out',
  async (question) => {
    const phone = await phones.openPhone();
    await phone.signIn('115');
    // Taken before the spy replaces the method; read later, it would be the spy itself.
    const ask = phone.backend[question] as (...args: unknown[]) => Promise<never>;
    vi.spyOn(phone.backend, question).mockImplementationOnce(async (...args: unknown[]) => {
      await removeFolder(phone);
      return ask(...args);
    });
    await phone.scan('115', '电影');
    // The scanning phone shows what was stored here, the new one what the backend was told. Both
    // have to be empty.
    for (const each of [phone, await phones.openPhone()]) {
      await each.start();
      expect(await each.films()).toEqual([]);
    }
  },
);

// After the data is wiped, films could come back by the sync in `start()` or by looking through
// the source in `refresh()`, so both run before the check.
test('what was removed stays out after a log-out', async () => {
  const phone = await phoneWithFilms();
  await removeFolder(phone);
  await phone.start();
  await phone.repository.deleteAllDatabaseData();
  await phone.start();
  await phone.refresh();
  expect(await phone.films()).toEqual([]);
});

test('where a film was left is found under its corrected title on the other phones, too', async () => {
  const first = await phoneWithFilms();
  const second = await phones.openPhone();
  // The second phone has to know the film under its old title first; otherwise it would only
  // receive the corrected row.
  await second.start();

  first.use();
  const { repository } = first;
  const [path] = await first.films();
  const film = (await repository.getScraperMediaByPath(path!))!;
  const { mediaId, mediaType } = film;
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: path!, watchedAt: 7, mediaId }),
  );
  // Any other id would do. The history was saved under the old one, so finding it under `mediaId +
  // 1` shows that the correction took it along.
  await correctMatch(film, { ...film, mediaId: mediaId! + 1 }, first);
  await first.start();
  await second.start();
  const left = await second.repository.getScraperMediaHistoryWithMediaId(mediaId! + 1, mediaType);
  expect(left?.history.mediaPath).toBe(path);
});

// The handler reads the row anew at each event, as a page would. The collection id may arrive
// after `correctMatch` has returned, hence the polling: while `shown` is null the expectation
// fails and is tried again.
test('pages hear of what the backend knows about a corrected title', async () => {
  const phone = await phoneWithFilms();
  const { repository, backend, events } = phone;
  const film = (await repository.getScraperMediaByPath((await phone.films())[0]!))!;
  const name = '远星：回声';
  const wanted = { path: name, name, language: 'zh-CN' };
  const { data } = await backend.searchByPage({ page: 1, pageSize: 100 }, wanted);
  const title = titleRow(film, data.resultList![0]!.mediaInfo.results![0]!);
  let shown: ScraperMediaEntity | null = null;
  events.on(ScraperMediaUpdatedEvent, async () => {
    shown = await repository.getScraperMediaByPath(film.path);
  });
  await correctMatch(film, title, phone);
  await expect.poll(() => shown?.collectionId).toBeGreaterThan(0);
});

test('a corrected title hides no films that another phone has added since', async () => {
  const first = await phoneWithFilms();
  // With the whole sync of the day done, the last start asks only for what lies above the highest
  // version it has. If the correction gave its row a version above those of the films added by the
  // second phone, that question would pass them over.
  await first.start();
  await first.start();
  const second = await phones.openPhone();
  await second.start();
  await second.scan('115', '电视剧');
  const all = await second.films();

  first.use();
  const { repository } = first;
  const [path] = await first.films();
  const film = (await repository.getScraperMediaByPath(path!)) as ScraperMediaEntity;
  await correctMatch(film, { ...film, name: '长夜' }, first);
  await first.start();
  expect(await first.films()).toEqual(all);
});

/** What the user does meanwhile is left in the outbox. */
async function withoutBackend(path: string, work: () => Promise<unknown>): Promise<void> {
  // Older requests are forgotten so that `waitFor` can only be met by a new one. The fault may go
  // only after that request has come in; lifted sooner, it could let the work through and leave
  // nothing in the outbox.
  const media = phones.control('mediaApiAddress');
  await media.forgetRequests();
  await media.setFault({ path, status: 503 });
  await work();
  await media.waitFor({ path });
  await media.clearFaults();
}

/** The two times at which what was left goes out. */
const occasions = {
  // Opens a new phone on what the closed one has left. Callers must go on with the phone that is
  // returned, not with the one they passed.
  async 'the next start'(phone: Phone) {
    phone.session.close();
    const opened = await phones.openPhone(phone);
    await opened.start();
    return opened;
  },
  async 'the network being back'(phone: Phone) {
    phone.use();
    await phone.repository.outbox.retry();
    return phone;
  },
};

async function removeSource(phone: Phone, type: string): Promise<void> {
  const [source] = await sourceKind(type)!.connected(phone.repository);
  await phone.removal.remove(source!);
}

// Each row leaves a correction in the outbox, removes something on one of the phones and then lets
// the outbox go. The row with `null` is the control: without a removal the correction must be
// sent.
describe.each(Object.entries(occasions))('with %s', (_, goOn) => {
  type Removal = (phone: Phone, film: ScraperMediaEntity) => Promise<unknown>;
  test.each<[string, 'this' | 'another', Removal | null]>([
    ['its film', 'another', ({ repository }, film) => repository.removeTitle(film)],
    ['its folder', 'another', (phone) => removeFolder(phone)],
    ['its source', 'another', (phone) => removeSource(phone, '115')],
    ['the library', 'another', emptyLibrary],
    ['its source', 'this', (phone) => removeSource(phone, '115')],
    ['the library', 'this', emptyLibrary],
    ['nothing', 'another', null],
  ])(
    'a correction that was left respects that %s was removed on %s phone',
    async (_, where, remove) => {
      const first = await phoneWithFilms();
      // What it has emptied before says nothing against a correction.
      await first.start();
      await emptyLibrary(first);
      await first.scan('115', '电影');
      const film = (await first.repository.getScraperMediaByPath((await first.films())[0]!))!;
      const path = '/mediaplay/media/updateScraperResults';
      await withoutBackend(path, () => correctMatch(film, { ...film, name: '长夜' }, first));

      // The other phone has to start first, or it would have neither film nor source to remove.
      const remover = where === 'this' ? first : await phones.openPhone();
      if (remover !== first) await remover.start();
      await remove?.(remover, film);
      const { repository } = await goOn(first);
      // One request is the attempt that failed in `withoutBackend`. A second is the correction
      // going out, which may happen only when nothing was removed.
      expect(await phones.control('mediaApiAddress').requests({ path })).toHaveLength(
        remove ? 1 : 2,
      );
      // Empty in both cases: an outdated correction is dropped, it does not go on waiting.
      expect((await repository.outbox.since('title', Infinity)).size).toBe(0);
    },
  );

  // Each step in `left` saves the share under that name. An edit of `old` dies with it when `old`
  // is removed. An `add` made without knowing `old` is a share of its own and outlives that
  // removal; an `edit` after it changes the same share, so one remains, called `edit`.
  test.each([
    { left: ['edit'], isRemoved: true, names: [] },
    { left: ['edit'], isRemoved: false, names: ['edit'] },
    { left: ['add'], isRemoved: true, names: ['add'] },
    { left: ['add', 'edit'], isRemoved: true, names: ['edit'] },
  ])(
    'a share of which $left was left, removed elsewhere: $isRemoved',
    async ({ left, isRemoved, names }) => {
      const save = async (phone: Phone, name: string) => {
        // Edits the first share this phone knows, or adds one if it knows none. This is what
        // decides whether a step counts as an edit.
        const [share] = await phone.repository.getAllSmbConnections();
        const form = await openShareForm(phone, share?.id ?? null);
        form.change({ name, ip: 'nas', username: 'anna', password: 'pw', sharePath: '/films' });
        await form.submit();
      };
      const path = '/mediaplay/user/addResourceLibraryAccount';
      let first = await phones.openPhone();
      await first.start();
      const second = await phones.openPhone();
      await save(second, 'old');
      // The share must be at the backend before the first phone restarts to hear of it.
      await phones.control('mediaApiAddress').waitFor({ path });

      first.use();
      // Else it has never heard of the share.
      if (left[0] === 'edit') first = await occasions['the next start'](first);
      for (const step of left) await withoutBackend(path, () => save(first, step));
      second.use();
      if (isRemoved) await removeSource(second, 'samba');
      // The new phone shows what the backend ended up with, the first what became of its own
      // outbox.
      for (const phone of [await goOn(first), await phones.openPhone()]) {
        await phone.start();
        expect((await phone.repository.getAllSmbConnections()).map(({ name }) => name)).toEqual(
          names,
        );
      }
    },
  );
});

test('while the removals cannot be heard, corrections wait, and hearts do not', async () => {
  const phone = await phoneWithFilms();
  const media = phones.control('mediaApiAddress');
  const film = (await phone.repository.getScraperMediaByPath((await phone.films())[0]!))!;
  const [title, heart] = ['updateScraperResults', 'deleteMediaFavorite'].map((name) => ({
    path: `/mediaplay/media/${name}`,
  }));
  await withoutBackend(title!.path, () => correctMatch(film, { ...film, name: '长夜' }, phone));
  await withoutBackend(heart!.path, () => phone.repository.deleteFavoriteByMediaPath(film.path));
  // Drops the two failed attempts, so that the counts below hold only what the restart sends.
  await media.forgetRequests();
  await media.setFault({ path: '/mediaplay/media/getUserOperateLogs', status: 503 });
  const opened = await occasions['the next start'](phone);
  // No correction and exactly one heart. A correction could bring back something that another
  // device has removed, so it waits for the log.
  expect([await media.requests(title), await media.requests(heart)]).toMatchObject([[], [{}]]);
  await media.clearFaults();
  await opened.repository.outbox.retry();
  expect(await media.requests(title)).toHaveLength(1);
});

test('pages hear of a media server that another phone has added or changed', async () => {
  const [first, second] = [await phones.openPhone(), await phones.openPhone()];
  const place = { id: 'e', name: '家', scheme: 'http', host: 'h', port: 1, createdAt: 1 };
  const shown: (string | null)[] = [];
  second.events.on(EmbyConnectionUpdatedEvent, async () => {
    const [server] = await second.repository.getAllEmbyConnections();
    shown.push(server!.accessToken);
  });
  for (const accessToken of ['old', 'new']) {
    first.use();
    const server = EmbyConnectionEntity.create({ ...place, accessToken });
    // `JSON.stringify` leaves out fields that are undefined, so the backend gets a configuration
    // without a creation time.
    const config = { ...server, createdAt: undefined };
    const account = { type: 'emby', appUserId: 'e', accountName: '家' };
    await first.backend.addResourceLibraryAccount({
      ...account,
      configInfo: JSON.stringify(config),
    });
    // The second start brings nothing new and must stay silent: two changes and four starts give
    // exactly two events.
    await second.start();
    await second.start();
  }
  expect(shown).toEqual(['old', 'new']);
});
