import { expect, test, vi } from 'vitest';
import { AppEventBus, ScraperMediaUpdatedEvent } from '../../app/events';
import { Scope } from '../../base/scope';
import { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicPlaybackController } from './music-playback-controller';

type Answer = (args: never) => unknown;

/** A player whose host, addresses and lyrics answer as a test likes. */
function madePlayer(answers: { address?: Answer; lyrics?: Answer; host?: Answer } = {}) {
  const calls: { method: string; args?: Record<string, unknown> }[] = [];
  const favourites = new Set<string>();
  const events = new AppEventBus();
  let hear: (event: unknown) => void = () => {};
  const controller = new MusicPlaybackController(
    {
      host: {
        methodChannel: () => ({
          invoke: (async (method: string, args?: Record<string, unknown>) => {
            calls.push({ method, args });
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
      events,
      favorites: new MusicFavorites({
        getFavoriteMusic: async () => [],
        isMusicFavorite: async (path) => favourites.has(path),
        insertMusicFavorite: async ({ mediaPath }) => {
          // Like a song that has left the library.
          if (mediaPath !== 'gone') favourites.add(mediaPath);
          return 1;
        },
        likeSongs: async () => {},
        unlikeSongs: async () => {},
        deleteMusicFavoriteByMediaPath: async (path) => void favourites.delete(path),
      }),
      repository: {
        saveMusicHistory: async () => 1,
        getScraperMusicByPath: async (path) => song(path, { title: `${path} 新` }),
      },
      backend: {
        getMusicLyrics: (async (asked: never) => ({
          data: (await answers.lyrics?.(asked)) ?? '',
        })) as never,
      },
      player: {
        getMusicPlayUrl: async (track) =>
          answers.address ? ((await answers.address(track as never)) as string) : `/${track.path}`,
        getMusicHeaders: async () => '',
        parseMusic: async () => null,
      },
    },
    new Scope(),
  );
  const played = () =>
    calls.filter(({ method }) => method === 'play').map(({ args }) => args?.url ?? null);
  const settled = () => vi.waitFor(() => expect(controller.state.preparing).toBe(false));
  return { controller, events, calls, played, settled, hear: (event: object) => hear(event) };
}

function song(path: string, values: Partial<ScraperMusicEntity> = {}): ScraperMusicEntity {
  return ScraperMusicEntity.create({ path, title: path, ...values });
}

const songs = ['a', 'b', 'c', 'd'].map((path) => song(path));

async function playing(index: number, answers = {}) {
  const player = madePlayer(answers);
  player.controller.startTracks(songs, { startIndex: index, playlistName: '音乐库' });
  await player.settled();
  return player;
}

test('of three songs that are tapped quickly, only the last one plays', async () => {
  const { controller, played, settled } = madePlayer();
  for (const startIndex of [0, 1, 2]) controller.startTracks(songs, { startIndex });
  await settled();
  expect(played()).toEqual(['/c']);
  expect(controller.state).toMatchObject({ currentIndex: 2, playing: true, playUrl: '/c' });
});

test('a song without an address, or one that the host refuses, frees the play button', async () => {
  const lost = await playing(1, { address: () => null });
  expect(lost.controller.state).toMatchObject({
    currentIndex: 1,
    playing: false,
    error: 'Failed to resolve play url',
  });
  const refused = madePlayer({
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

test('removing songs quickly removes each of them, and an empty queue plays nothing', async () => {
  const { controller, played } = await playing(0);
  await Promise.all([controller.removeTrackAt(0), controller.removeTrackAt(0)]);
  expect(controller.state.playlist.map(({ path }) => path)).toEqual(['c', 'd']);
  expect(played()).toEqual(['/a', '/c']);
  await Promise.all([controller.removeTrackAt(0), controller.removeTrackAt(0)]);
  expect(controller.state).toMatchObject({ playlist: [], currentIndex: -1, playing: false });
  expect(played()).toEqual(['/a', '/c']);
});

test('removing a song before the current one goes on where it was', async () => {
  const { controller, calls, hear } = await playing(2);
  hear({ event: 'progress', currentIndex: 2, playing: false, positionMs: 7000 });
  await controller.removeTrackAt(0);
  expect(controller.state).toMatchObject({ currentIndex: 1, playing: false });
  expect(calls.at(-1)).toEqual({ method: 'seekTo', args: { positionMs: 7000 } });
});

test('what the old song still says changes nothing about the new one', async () => {
  let answer = (_address: string) => {};
  const address = new Promise<string>((resolve) => {
    answer = resolve;
  });
  const { controller, hear, played } = madePlayer({ address: () => address });
  controller.startTracks(songs, { startIndex: 1 });
  await new Promise((resolve) => setTimeout(resolve, 5));
  hear({ event: 'progress', currentIndex: 0, title: 'alt', preparing: false, positionMs: 9 });
  hear({ event: 'completed' });
  hear({ event: 'error', message: '旧的' });
  expect(controller.state).toMatchObject({
    currentIndex: 1,
    title: 'b',
    preparing: true,
    positionMs: 0,
    error: null,
  });
  answer('/b');
  await vi.waitFor(() => expect(played()).toEqual(['/b']));
});

test.each([
  ['sequential', 3, null, 2],
  ['sequential', 0, 1, null],
  ['singleLoop', 1, 1, 0],
  ['shuffle', 1, expect.any(Number), null],
] as const)('%s from song %i: next %s, previous %s', async (mode, at, next, previous) => {
  const step = async (move: 'playNext' | 'playPrevious') => {
    const { controller, played } = await playing(at);
    controller.setPlayMode(mode);
    await controller[move]();
    return played().length > 1 ? controller.state.currentIndex : null;
  };
  expect(await step('playNext')).toEqual(next);
  expect(await step('playPrevious')).toEqual(previous);
});

test('shuffle plays every song once, then draws anew', async () => {
  const { controller } = await playing(1);
  controller.setPlayMode('shuffle');
  const heard = [1];
  for (const _ of [1, 2, 3]) {
    await controller.playNext();
    heard.push(controller.state.currentIndex);
  }
  expect(heard.toSorted()).toEqual([0, 1, 2, 3]);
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
  expect(controller.state).toMatchObject({ currentIndex: 3, playing: false, positionMs: 80 });
});

test('a heart shows what was stored', async () => {
  const { controller, settled } = await playing(0);
  expect(await controller.toggleCurrentFavorite()).toBe(true);
  expect(controller.state.isFavorite).toBe(true);
  expect(await controller.toggleCurrentFavorite()).toBe(false);
  controller.startTracks([song('gone')], { startIndex: 0 });
  await settled();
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
  await vi.advanceTimersByTimeAsync(1100);
  vi.useRealTimers();
  expect(played()).toEqual(['/a']);
  sing('"一\\r\\n二"');
  await vi.waitFor(() => expect(controller.state.lyricsLines).toEqual(['一', '二']));
});

test('a song whose tags have changed shows them and plays on, whatever the host still calls it', async () => {
  const { controller, calls, events, hear } = await playing(1);
  events.fire(new ScraperMediaUpdatedEvent('music'));
  await vi.waitFor(() => expect(controller.state.title).toBe('b 新'));
  hear({ event: 'progress', playing: true, currentIndex: 1, title: 'b', positionMs: 5 });
  expect(controller.state).toMatchObject({ title: 'b 新', playing: true, positionMs: 5 });
  hear({ event: 'state', playing: true, title: '电台' });
  expect(controller.state.title).toBe('电台');
  expect(calls.at(-1)?.method).toBe('play');
});
