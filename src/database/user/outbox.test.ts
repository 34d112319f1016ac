/*
 * Checks when the outbox sends a change, keeps it, sends it again or gives it up. Its senders
 * write each request into `sent` and reply with the next entry of `answers`. Another start of the
 * app is a new `Outbox` over the same host, so the two share only what lies in the preferences.
 * Most requests go out in the background, which is why the tests wait for `sent` or for the stored
 * rows.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { host, setHost } from '../../host/current';
import { HostError } from '../../host/host';
import { MemoryHost } from '../../host/memory-host';
import { Outbox } from './outbox';

const place = { type: 'samba', account: 'c1' };
let sent: string[];
/** What the server does with the next changes; it takes the others. */
let answers: (() => unknown)[];
let lines: string[];
let played: Map<string, number> | Promise<never>;
let time: number;

const ok = () => ({ data: { code: 200 } });
/**
 * The request itself gets through here; only the body says that the change was refused.
 */
const busy = () => ({ data: { code: 500, success: false } });
const silent = () => {
  throw new Error('no answer');
};
const status = (status: number) => () => {
  throw new AxiosError('', '', undefined, undefined, { status } as AxiosResponse);
};

beforeEach(() => {
  setHost(new MemoryHost());
  [sent, answers, lines, played, time] = [[], [], [], new Map(), 0];
});

/** The app after another start, on the same phone. */
function start(): Outbox {
  const tell =
    (name: string) =>
    async ({ change }: { change: unknown }) => {
      sent.push(change ? name : `no ${name}`);
      // Answers go by the order of requests, not by name. With the queue empty the server takes
      // the change.
      return (answers.shift() ?? ok)();
    };
  return new Outbox({
    senders: {
      heart: ({ name, ...waiting }) => tell(name)(waiting),
      position: ({ name, ...waiting }) => tell(name)(waiting),
    },
    // Read only when asked, so a test can swap `played` after the start, also for a promise that
    // fails or never settles.
    lastPlayed: async () => played,
    log: (line) => void lines.push(line),
    // The clock moves on by one at each look, so two moments are never equal.
    now: () => ++time,
  });
}
/**
 * No change was taken later than infinity, so this leaves only those that the server has not taken
 * yet.
 */
const waits = async (box: Outbox) => [
  ...(await box.since('heart', Number.POSITIVE_INFINITY)).keys(),
];

test('a change is one request, and those of one film come in their order', async () => {
  const box = start();
  let letGo = (_: unknown) => {};
  // The first request hangs until `letGo`. Meanwhile 'b' gets out, but the second change of 'a'
  // has to wait, or the server could end up with the older state.
  answers = [() => new Promise((resolve) => (letGo = resolve))];
  box.put('heart', 'a', place);
  await vi.waitFor(() => expect(sent).toEqual(['a']));
  box.put('heart', 'a', null);
  box.put('heart', 'b', place);
  await vi.waitFor(() => expect(sent).toEqual(['a', 'b']));
  letGo(ok());
  await vi.waitFor(async () => expect(await waits(box)).toEqual([]));
  expect(sent).toEqual(['a', 'b', 'no a']);
});

test.each([
  ['refused', busy],
  ['silent', silent],
  ['overloaded', status(503)],
  ['logged out', status(401)],
])('what a server that is %s did not take goes out after the next start', async (_, failure) => {
  const box = start();
  answers = [failure];
  box.put('heart', 'a', place);
  await vi.waitFor(() => expect(sent).toEqual(['a']));
  // Nothing but the stored row can tell this one of 'a'.
  const next = start();
  expect(await waits(next)).toEqual(['a']);
  expect(sent).toHaveLength(1); // not before the owner is logged in
  await next.open();
  expect(sent).toEqual(['a', 'a']);
  expect(await waits(start())).toEqual([]);
});

test('a server that will never take it is not asked again, nor one that has refused it ten times', async () => {
  answers = [status(404)];
  start().put('heart', 'gone', place);
  await vi.waitFor(() => expect(lines).toHaveLength(1));
  for (let starts = 1; starts <= 12; starts++) {
    const box = start();
    // Refilled at each start, since an empty queue would mean that the server takes the change.
    answers = Array(5).fill(busy);
    if (starts === 1) box.put('heart', 'a', place);
    await vi.waitFor(async () => expect(sent.length).toBeGreaterThan(1));
    await box.open();
    await box.retry();
  }
  expect(sent.filter((name) => name === 'gone')).toHaveLength(1);
  expect(await waits(start())).toEqual([]);
  expect(lines.at(-1)).toMatch(/^Refused at 10 starts/);
});

test('a change that gets through takes along what was left; one refusal holds up nobody', async () => {
  const box = start();
  await box.open();
  answers = [silent, silent, silent];
  for (const name of ['a', 'b', 'c']) box.put('heart', name, place);
  await vi.waitFor(() => expect(sent).toHaveLength(3));
  sent = [];
  // The success of 'd' sends the other three again. The second request is refused and the last two
  // find the queue empty and succeed, so exactly one change is left.
  answers = [ok, busy];
  box.put('heart', 'd', place);
  await vi.waitFor(async () => expect(await waits(box)).toHaveLength(1));
  expect(sent.toSorted()).toEqual(['a', 'b', 'c', 'd']);
});

test('of the hearts of a whole artist, a silent server is asked for a few, and one that is back for all', async () => {
  const box = start();
  await box.open();
  const songs = Array.from({ length: 300 }, (_, index) => `${index}`);
  let giveUp = () => {};
  const patience = new Promise<void>((resolve) => (giveUp = resolve));
  answers = songs.map(() => () => patience.then(silent));
  for (const name of songs) box.put('heart', name, null);
  // All 300 have to be stored although only a few requests are out, as the rest would otherwise be
  // lost with the app.
  await vi.waitFor(async () =>
    expect(await host().preferences.keys('outbox/')).toHaveLength(songs.length),
  );
  giveUp();
  await box.retry();
  expect(sent.length).toBeLessThanOrEqual(12);

  // A single silence after two successes must not end the round.
  [sent, answers] = [[], [ok, ok, silent]];
  await box.retry();
  expect(await waits(box)).toEqual([]);
  // A set, because the song that met the silence is sent twice.
  expect(new Set(sent).size).toBe(songs.length);
});

test('it counts for more than a list that was asked for before the server took it', async () => {
  const box = start();
  // A list asked for at this moment cannot show the change yet, so `since` still has to name it
  // after the server took it. For a list asked for later it no longer counts.
  const askedAt = ++time;
  box.put('heart', 'a', null);
  await vi.waitFor(() => expect(sent).toEqual(['no a']));
  await vi.waitFor(async () => expect((await box.since('heart', askedAt)).has('a')).toBe(true));
  await vi.waitFor(async () => expect((await box.since('heart', ++time)).size).toBe(0));
});

test('a position that another phone has left behind is not sent', async () => {
  const video = { watchedAt: 5 } as never;
  answers = [silent, silent];
  const box = start();
  box.put('position', 'old', video);
  box.put('position', 'new', video);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  sent = [];
  // Both wait with `watchedAt` 5. The server's 6 is newer, so 'old' is dropped; its 4 is older, so
  // 'new' goes out.
  played = new Map([
    ['old', 6],
    ['new', 4],
  ]);
  const next = start();
  await next.open();
  expect(sent).toEqual(['new']);
});

test.each([
  ['refused', () => Promise.reject(new Error('busy'))],
  ['not answered', () => new Promise<never>(() => {})],
])('while the question about positions is %s, hearts go out', async (_, ask) => {
  answers = [silent, silent];
  const box = start();
  await Promise.all([box.tell('position', 'film', null), box.tell('heart', 'a', place)]);
  sent = [];
  played = ask();
  // Keeps the rejected promise from being reported as unhandled before the outbox asks for it.
  played.catch(() => {});
  // Not awaited, since the question about positions may never be answered.
  void start().open();
  await vi.waitFor(() => expect(sent).toEqual(['a']));
});

test('rows that cannot be read are dropped with a line in the log, and hold up nothing', async () => {
  answers = [silent];
  await start().tell('heart', 'a', place);
  const { preferences } = host();
  const whole = { subject: 'account', name: 'b', at: 1, refusals: 0 };
  // Two rows have subjects without a sender here, one is a bare text, and one makes the reading
  // itself throw.
  const rows = {
    'account b': whole,
    'heart c': 'text',
    'heart no JSON': {},
    'new d': { ...whole, subject: 'new' },
  };
  for (const [key, row] of Object.entries(rows)) await preferences.set(`outbox/${key}`, row);
  const getMany = preferences.getMany.bind(preferences);
  vi.spyOn(preferences, 'getMany').mockImplementation(async (keys) => {
    // One such key fails the whole read, yet 'a' must still be found among the others.
    if (keys.includes('outbox/heart no JSON')) throw new HostError('error', 'Unexpected token');
    return getMany(keys);
  });
  lines = [];
  const box = start();
  expect([await waits(box), (await box.since('account', 0)).size]).toEqual([['a'], 0]);
  // The bad rows are deleted, not just skipped, so the next start does not meet them again.
  expect(await preferences.keys('outbox/')).toEqual(['outbox/heart a']);
  expect(lines).toHaveLength(4);
});
