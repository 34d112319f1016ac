/*
 * Drives the real playback controller against a made-up host, library, store and address service,
 * all held in memory. Tests start songs, speak as the host through hear, and then compare the
 * controller's state, the calls that reached the host and the messages shown. Much of it concerns
 * order: quick taps, late answers and reports of an old song. Since the controller works
 * asynchronously, tests wait for a state and not for a fixed time wherever they can.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { SongAddress } from '../../player/play-address';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicPlaybackController } from './music-playback-controller';

/**
 * With never as its parameter, the type accepts a function of whatever argument a test likes to
 * write.
 */
type Answer = (args: never) => unknown;
interface Answers {
  address?: Answer;
  lyrics?: Answer;
  host?: Answer;
  /** The code of the host's failure for each song that it cannot play. */
  failures?: Readonly<Record<string, string>>;
}

/** A player whose host, addresses and lyrics answer as a test likes. */
function madePlayer(answers: Answers = {}) {
  // The messages live in one shared host, so they are emptied for each new player; otherwise those
  // of the test before would be counted.
  dialogHost.toasts = [];
  const calls: { method: string; args?: Record<string, unknown> }[] = [];
  const favourites = new Set<string>();
  const history: string[] = [];
  // Not deep: replacing the list is noticed by observers, while the songs in it stay the plain
  // entities that the test made.
  const library = observable.object(
    {
      songs: [] as readonly ScraperMusicEntity[],
      find: (path: string) => library.songs.find((song) => song.path === path) ?? null,
    },
    {},
    { deep: false },
  );
  // Does nothing until the controller listens; an event sent before that is lost.
  let hear: (event: unknown) => void = () => {};
  const controller = new MusicPlaybackController(
    {
      host: {
        methodChannel: () => ({
          invoke: (async (method: string, args?: Record<string, unknown>) => {
            // Noted before the answer is worked out, so a call that the host refuses is listed as
            // well.
            calls.push({ method, args });
            // Failures are looked up by title. That works because a song made here has its path as
            // its title.
            const code = method === 'play' && answers.failures?.[String(args?.title)];
            // The host accepts the song and reports the failure afterwards as an event. A host
            // answer that throws is the other way to fail: there the call itself is rejected.
            if (code) setTimeout(() => hear({ event: 'error', code, message: 'x' }));
            return (await answers.host?.(method as never)) ?? null;
          }) as never,
          setHandler: () => {},
        }),
        eventChannel: () => ({
          listen: (onEvent) => {
            hear = onEvent;
            return () => {};
          },
        }),
      },
      library,
      favorites: new MusicFavorites({
        getFavoriteMusic: async () => [],
        isMusicFavorite: async (path) => favourites.has(path),
        insertMusicFavorite: async ({ mediaPath }) => {
          // Like a song that has left the library.
          if (mediaPath !== 'gone') favourites.add(mediaPath);
          // Also answered for "gone", which was not stored. Only asking isMusicFavorite afterwards
          // shows the difference.
          return 1;
        },
        likeSongs: async () => {},
        unlikeSongs: async () => {},
        deleteMusicFavoriteByMediaPath: async (path) => void favourites.delete(path),
      }),
      repository: {
        saveMusicHistory: async ({ mediaPath }) => history.push(mediaPath),
        getScraperMusicByPath: async (path) => song(path, { title: `${path} 新` }),
      },
      backend: {
        getMusicLyrics: (async (asked: never) => ({
          data: (await answers.lyrics?.(asked)) ?? '',
        })) as never,
      },
      player: {
        getMusicPlayUrl: async (track) => {
          // A text becomes an address with a slash before it, so song b plays as "/b". An object
          // is passed on as it is, which lets a test describe an address that could not be found.
          const answer = answers.address ? await answers.address(track as never) : track.path;
          return typeof answer === 'string' ? { url: `/${answer}` } : (answer as SongAddress);
        },
        getMusicHeaders: async () => '',
        parseMusic: async () => null,
      },
    },
    new Scope(),
  );
  const played = () =>
    calls.filter(({ method }) => method === 'play').map(({ args }) => args?.url ?? null);
  // Counts on preparing being raised by the time startTracks returns; otherwise the wait would be
  // over before anything happened.
  const settled = () => vi.waitFor(() => expect(controller.state.preparing).toBe(false));
  return {
    controller,
    library,
    calls,
    history,
    played,
    settled,
    // Looks the listener up at each call, because it is set only after this object's parts are
    // made.
    hear: (event: object) => hear(event),
  };
}

function song(path: string, values: Partial<ScraperMusicEntity> = {}): ScraperMusicEntity {
  return ScraperMusicEntity.create({ path, title: path, ...values });
}

const songs = ['a', 'b', 'c', 'd'].map((path) => song(path));

/**
 * Four songs, started at the given index and no longer preparing. The host has not reported any
 * sound yet, so a test that needs a heard song sends the progress itself.
 */
async function playing(index: number, answers = {}) {
  const player = madePlayer(answers);
  player.controller.startTracks(songs, { startIndex: index, playlistName: '音乐库' });
  await player.settled();
  return player;
}

test('of three songs that are tapped quickly, only the last one plays', async () => {
  const { controller, played, settled } = madePlayer();
  // All three start without a wait between them. The first two have to be given up before they
  // reach the host, as only "/c" may be played.
  for (const startIndex of [0, 1, 2]) controller.startTracks(songs, { startIndex });
  await settled();
  expect(played()).toEqual(['/c']);
  expect(controller.state).toMatchObject({ currentIndex: 2, playing: true, playUrl: '/c' });
});

test('a song without an address, or one that the host refuses, frees the play button', async () => {
  // Not gone, only out of reach: the queue stays at this song and keeps the error, whereas a song
  // that is gone is skipped.
  const lost = await playing(1, { address: () => ({ isGone: false, reason: '登录已失效' }) });
  expect(lost.controller.state).toMatchObject({
    currentIndex: 1,
    playing: false,
    error: 'Failed to resolve play url',
  });
  expect(toasts()).toEqual(['“b”无法播放：登录已失效']);
  const refused = madePlayer({
    // Here the call itself fails. The text of the thrown error ends up in the state, and preparing
    // still has to end.
    host: (method: string) => {
      if (method === 'play') throw new Error('坏了');
    },
  });
  await refused.controller.ensureInitialized();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  refused.controller.startTracks(songs, { startIndex: 0 });
  await refused.settled();
  expect(refused.controller.state.error).toBe('坏了');
});

/**
 * Used by the test above as well, which works because test bodies run only after the whole module
 * has been evaluated.
 */
const toasts = () => dialogHost.toasts.map(({ text }) => text);

// Each row holds the mode, the index to start at and the addresses tried, in sorted order.
// Repeating one song still moves on when it cannot be played, and shuffle reaches the songs before
// the start, too.
test.each([
  ['sequential', 0, ['/a', '/b', '/c', '/d']],
  ['sequential', 2, ['/c', '/d']],
  ['singleLoop', 1, ['/b', '/c', '/d']],
  ['shuffle', 1, ['/a', '/b', '/c', '/d']],
] as const)('%s: when nothing can be played, each song is tried once', async (mode, at, tried) => {
  const failures = { a: 'unreadable', b: 'missing', c: 'unreadable', d: 'missing' };
  const { controller, played } = madePlayer({ failures });
  controller.startTracks(songs, { startIndex: at });
  controller.setPlayMode(mode);
  const end = `已跳过 ${tried.length} 首无法播放的歌曲`;
  await vi.waitFor(() => expect(toasts()).toContain(end));
  // Sorted because shuffle has no fixed order. The comparison also fails if a song is tried twice.
  expect(played().toSorted()).toEqual(tried);
  expect(controller.state).toMatchObject({ playing: false, preparing: false });
  // One message for the first broken song and one with the count at the end, however many songs
  // were skipped.
  expect(toasts()).toHaveLength(2);
});

test('a broken or missing song gives way to the next, held if the queue is paused', async () => {
  const failures = { b: 'unreadable' };
  // Song c is found missing while its address is sought, so the host never hears of it. Song b
  // gets there and fails afterwards.
  const address = ({ path }: ScraperMusicEntity) =>
    path === 'c' ? { isGone: true, reason: '文件不存在' } : path;
  const { controller, hear, history, played } = await playing(0, { failures, address });
  // The song counts as heard because it plays and its position has passed the known one, 250
  // against 0.
  hear({ event: 'progress', playing: true, positionMs: 250 });
  hear({ event: 'completed' });
  await vi.waitFor(() => expect(played()).toEqual(['/a', '/b', '/d']));
  await vi.waitFor(() => expect(controller.state).toMatchObject({ title: 'd', playing: true }));
  // Only the first skipped song is named. The count of two follows once d is heard, which ends the
  // run of failures.
  expect(toasts()).toEqual(['“b”无法播放：文件已损坏或格式不支持']);
  hear({ event: 'progress', playing: true, positionMs: 250 });
  expect(toasts()).toContain('已跳过 2 首无法播放的歌曲');
  // The broken song was sent to the host but does not enter the history.
  expect(history).toEqual(['a', 'd']);

  // The same run in a paused queue: a is removed, b fails and c takes its place, but the pause
  // holds over both changes.
  const paused = await playing(0, { failures });
  paused.hear({ event: 'paused', playing: false });
  await paused.controller.removeTrackAt(0);
  await vi.waitFor(() => expect(paused.played()).toEqual(['/a', '/b', '/c']));
  await paused.settled();
  expect(paused.controller.state).toMatchObject({ title: 'c', playing: false });
});

test('a lost connection stops the song where it is, and the play button goes on from there', async () => {
  const { controller, calls, hear, played, settled } = await playing(1);
  hear({ event: 'progress', playing: true, positionMs: 7000 });
  // Unlike an unreadable file, a lost connection would hit the next song too, so the queue does
  // not move on. Without a message the error becomes "unknown error".
  hear({ event: 'error', code: 'unreachable' });
  // Some hosts do not notice that nothing plays any more.
  hear({ event: 'progress', playing: true, positionMs: 7000 });
  const stopped = { title: 'b', playing: false, positionMs: 7000, error: 'unknown error' };
  expect(controller.state).toMatchObject(stopped);
  expect(toasts()).toEqual(['“b”无法播放：读取中断，请检查网络']);
  // The queue changes before the stopped song, yet nothing is sent to the host until the play
  // button is used.
  await controller.removeTrackAt(0);
  expect(played()).toEqual(['/b']);
  await controller.playOrPause();
  await settled();
  expect(controller.state).toMatchObject({ title: 'b', playing: true, positionMs: 7000 });
  // The song is started anew and then moved, so the jump to 7000 has to be the last call.
  expect(calls.at(-1)).toEqual({ method: 'seekTo', args: { positionMs: 7000 } });
});

test('removing songs quickly removes each of them, and an empty queue plays nothing', async () => {
  const { controller, played } = await playing(0);
  // The second removal is asked for before the first has finished, and its index 0 then means b.
  // Song b is never played in between: the host gets "/a" and then "/c".
  await Promise.all([controller.removeTrackAt(0), controller.removeTrackAt(0)]);
  expect(controller.state.playlist.map(({ path }) => path)).toEqual(['c', 'd']);
  expect(played()).toEqual(['/a', '/c']);
  await Promise.all([controller.removeTrackAt(0), controller.removeTrackAt(0)]);
  // With nothing left the index is -1, and d is not started on the way there.
  expect(controller.state).toMatchObject({ playlist: [], currentIndex: -1, playing: false });
  expect(played()).toEqual(['/a', '/c']);
});

test('removing songs before the current one goes on where it was, however quickly', async () => {
  // Each jump of the host stays open until the test calls this. The variable holds only the latest
  // one, so the second jump must have begun before it is called again.
  let jump = () => {};
  const host = (method: string) =>
    method === 'seekTo' ? new Promise<void>((resolve) => (jump = resolve)) : null;
  const { controller, calls, hear } = await playing(2, { host });
  hear({ event: 'progress', currentIndex: 2, playing: false, positionMs: 7000 });
  const jumps = () => calls.filter(({ method }) => method === 'seekTo');
  const first = controller.removeTrackAt(0);
  await vi.waitFor(() => expect(jumps()).toHaveLength(1));
  // The host reports 0 while the first jump is still open. The second removal must go by the 7000
  // that is aimed at, or the song would start from its beginning.
  hear({ event: 'progress', currentIndex: 1, playing: false, positionMs: 0 });
  const second = controller.removeTrackAt(0);
  jump();
  await first;
  await vi.waitFor(() => expect(jumps()).toHaveLength(2));
  jump();
  await second;
  expect(controller.state).toMatchObject({ currentIndex: 0, playing: false, positionMs: 7000 });
  expect(jumps().map(({ args }) => args)).toEqual([{ positionMs: 7000 }, { positionMs: 7000 }]);
});

test('what the old song still says changes nothing about the new one', async () => {
  // Holds the address back, so that the new song stays in preparation while the old one goes on
  // reporting.
  let answer = (_address: string) => {};
  const address = new Promise<string>((resolve) => {
    answer = resolve;
  });
  const { controller, hear, played } = madePlayer({ address: () => address });
  controller.startTracks(songs, { startIndex: 1 });
  // Gives the controller time to reach the point where it waits for the address.
  await new Promise((resolve) => setTimeout(resolve, 5));
  hear({ event: 'progress', currentIndex: 0, title: 'alt', preparing: false, positionMs: 9 });
  // Taken as news of the new song, this would skip it, the progress above would end its
  // preparation and the error below would stop it.
  hear({ event: 'completed' });
  hear({ event: 'error', message: '旧的' });
  expect(controller.state).toMatchObject({
    currentIndex: 1,
    title: 'b',
    preparing: true,
    positionMs: 0,
    error: null,
  });
  answer('b');
  await vi.waitFor(() => expect(played()).toEqual(['/b']));
});

// Each row holds the mode, the start and the index after a step forward and back; null means that
// no other play call was made. Shuffle has no previous song here, because nothing was played
// before the first.
test.each([
  ['sequential', 3, null, 2],
  ['sequential', 0, 1, null],
  ['singleLoop', 1, 1, 0],
  ['shuffle', 1, expect.any(Number), null],
] as const)('%s from song %i: next %s, previous %s', async (mode, at, next, previous) => {
  const step = async (move: 'playNext' | 'playPrevious') => {
    // A new player for each direction, so the step forward leaves no trace in the step back.
    const { controller, played } = await playing(at);
    controller.setPlayMode(mode);
    await controller[move]();
    // The index alone cannot tell a repeated song from a step that did nothing: in singleLoop from
    // 1 both would give 1. The second play call decides.
    return played().length > 1 ? controller.state.currentIndex : null;
  };
  expect(await step('playNext')).toEqual(next);
  expect(await step('playPrevious')).toEqual(previous);
});

test('shuffle plays every song once, then draws anew', async () => {
  const { controller } = await playing(1);
  controller.setPlayMode('shuffle');
  // The song that was playing when shuffle was switched on counts as drawn, so three steps
  // complete the round of four.
  const heard = [1];
  for (const _ of [1, 2, 3]) {
    await controller.playNext();
    heard.push(controller.state.currentIndex);
  }
  expect(heard.toSorted()).toEqual([0, 1, 2, 3]);
  // The round is used up, and a new one begins with a random song. Only that something plays can
  // be expected.
  await controller.playNext();
  expect(controller.state.playing).toBe(true);
});

test('the end of a song leads to the next one, and at the end of the queue it rests', async () => {
  const { controller, hear, settled } = await playing(2);
  hear({ event: 'progress', currentIndex: 2, playing: true, positionMs: 5, durationMs: 60 });
  hear({ event: 'completed' });
  await settled();
  expect(controller.state).toMatchObject({ currentIndex: 3, playing: true });
  hear({ event: 'progress', currentIndex: 3, playing: true, durationMs: 80 });
  hear({ event: 'completed' });
  // At the end of the queue the position is set to the length, 80, although no report gave a
  // position for this song.
  expect(controller.state).toMatchObject({ currentIndex: 3, playing: false, positionMs: 80 });
});

test('a heart shows what was stored', async () => {
  const { controller, settled } = await playing(0);
  expect(await controller.toggleCurrentFavorite()).toBe(true);
  expect(controller.state.isFavorite).toBe(true);
  expect(await controller.toggleCurrentFavorite()).toBe(false);
  controller.startTracks([song('gone')], { startIndex: 0 });
  await settled();
  // The store took the song without keeping it, so the answer is neither true nor false. A player
  // without a song gives null as well.
  expect(await controller.toggleCurrentFavorite()).toBe(null);
  expect(await madePlayer().controller.toggleCurrentFavorite()).toBe(null);
});

test('slow lyrics do not hold up a song, and are shown when they come', async () => {
  vi.useFakeTimers();
  let sing = (_lyrics: string) => {};
  const { controller, played } = madePlayer({
    lyrics: () => new Promise((resolve) => (sing = resolve)),
  });
  controller.startTracks(songs, { startIndex: 0 });
  // After 1100 ms the song has to be playing even though the lyrics are still unanswered. The fake
  // clock spares the real wait.
  await vi.advanceTimersByTimeAsync(1100);
  vi.useRealTimers();
  expect(played()).toEqual(['/a']);
  // A JSON text with its quotes and an escaped line break: it has to be unpacked before it can be
  // split into two lines.
  sing('"一\\r\\n二"');
  await vi.waitFor(() => expect(controller.state.lyricsLines).toEqual(['一', '二']));
});

test('a song whose tags have changed shows them and plays on, whatever the host still calls it', async () => {
  const { controller, calls, library, hear } = await playing(1);
  runInAction(() => {
    // Only b and c are in the library now. Songs a and d are not found there and keep the titles
    // they were queued with.
    library.songs = ['b', 'c'].map((path) => song(path, { title: `${path} 新` }));
  });
  // Those that wait in the queue, too.
  const titles = controller.state.playlist.map(({ title }) => title);
  expect([controller.state.title, ...titles]).toEqual(['b 新', 'a', 'b 新', 'c 新', 'd']);
  // The host repeats the title it was given at the start, which is no news and must not undo the
  // new one. The position in the same report still counts.
  hear({ event: 'progress', playing: true, currentIndex: 1, title: 'b', positionMs: 5 });
  expect(controller.state).toMatchObject({ title: 'b 新', playing: true, positionMs: 5 });
  // A title that the host was not given is news, such as that of a radio programme, and replaces
  // the one from the library.
  hear({ event: 'state', playing: true, title: '电台' });
  expect(controller.state.title).toBe('电台');
  // Changed tags alone send nothing to the host; its last call is still the one that started the
  // song.
  expect(calls.at(-1)?.method).toBe('play');
});
