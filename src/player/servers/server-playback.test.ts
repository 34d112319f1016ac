/*
 * Plays films and episodes of a media server fixture through the player's callbacks and checks
 * what both sides get to hear. A test finds an item, starts it with playEmby, then asks and tells
 * on the channel as the host's player would: first the address, which begins the session, then
 * start, progress and stop. What reached the server is read back from its recorded requests.
 * Faults set on single paths make it slow, silent or refusing. The last tests need no server: they
 * check subtitle addresses and chapter points on values built by hand.
 */
import { expect, test, vi } from 'vitest';
import type { ServerKind } from '../../../standins/media-servers/server-kinds';
import { AppEventBus, ServerPlaybackStoppedEvent } from '../../app/events';
import { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { EmbyItem } from '../../media-servers/emby-item';
import { PlaybackInfo } from '../../media-servers/playback-info';
import { startMediaServer } from '../../media-servers/testing/server-fixture';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { createVelmoraPlayer } from '../velmora-player';
import { type ChapterPoint, findPoint } from './chapter-points';
import { serverSubtitles } from './server-subtitles';

/**
 * Sets up one server and one player for a test. The services hold just host, mediaServers and
 * events, hence the cast: code that reaches for another service finds undefined here.
 */
async function startPlayer(kind: ServerKind) {
  const server = await startMediaServer(kind);
  const { host, repository: mediaServers, connection, control } = server;
  const calls: unknown[] = [];
  // Both directions share one channel: this handler keeps what the app sends with playEmby, while
  // ask sends questions the other way.
  host.handle('velmora_player', (method, args) => {
    if (method === 'playEmby') calls.push(args);
  });
  const events = new AppEventBus();
  const services = { host, mediaServers, events } as never;
  const player = createVelmoraPlayer(services);
  const ask = (method: string, args: object) => host.call('velmora_player', method, args);
  // The search only gives the id; getMedia then reads the item itself, whose MediaSources the film
  // tests rely on. Only the one series name is searched as a Series.
  const find = async (name: string) => {
    const type = name === '雾港来信' ? 'Series' : 'Movie';
    const { Items } = await mediaServers.searchMedia(connection, type, { searchTerm: name });
    return mediaServers.getMedia(connection, Items[0]!.Id!);
  };
  // Keeps the last part of the path, so "/emby/Sessions/Playing/Progress" and
  // "/Sessions/Playing/Progress" both become "Progress" and the servers can be compared alike.
  const reports = async () => {
    const requests = await control.requests({ method: 'POST' });
    return requests
      .filter(({ path }) => path.includes('/Sessions/'))
      .map(({ path, body }) => [path.split('/').at(-1), JSON.parse(body)]);
  };
  return { ...server, events, player, calls, ask, find, reports };
}

test.each(['emby', 'jellyfin', 'flybull'] as const)(
  '%s: a film plays in its chosen version, and the server follows',
  async (kind) => {
    const { connection, player, repository, calls, ask, find, reports, events, control } =
      await startPlayer(kind);
    const film = await find('远星：启程');
    const itemId = film.Id!;
    // The second version is chosen because the first is what plays without a choice; a lost choice
    // would show.
    const versions = new Map([[itemId, film.MediaSources![1]!.Id!]]);
    await player.playEmby({ item: film, episodes: [], connection, versions }, 0);
    // With no episodes the name comes from the film and episodeId stays empty.
    expect(calls).toEqual([{ itemId, episodeId: '', name: '远星：启程', type: '' }]);
    const question = { itemId, episodeId: '' };
    const answer = (await ask('getEmbyPlayUrl', question)) as Record<string, string>;
    expect(answer.playUrl).toContain(film.MediaSources![1]!.Id!);
    // The request carries no header but the range, so the address must open by itself; 206 shows
    // that the server gives parts of the file, which seeking needs.
    const played = await fetch(answer.playUrl!, { headers: { range: 'bytes=0-9' } });
    expect(played.status).toBe(206);
    expect(answer).toMatchObject({ playbackPositionMs: 0, subtitles: [] });

    let stops = 0;
    events.on(ServerPlaybackStoppedEvent, () => stops++);
    // 1234 is far below 95 % of 26,000, which is 24,700, so the stop keeps the position instead of
    // setting it to 0.
    const at = { ...question, position: 1234, duration: 26_000 };
    // Whatever takes long, the server hears of the end last.
    for (const start of ['', '/emby'])
      await control.setFault({ path: `${start}/Sessions/Playing/Progress`, delay: 200 });
    // Awaited on purpose: a start still waiting in the line would be dropped when the stop comes.
    await ask('startEmbyPlay', { ...question, position: 0 });
    // Progress is held up for 200 ms, less than the 1000 ms a report under way may still take
    // after the stop. It is therefore heard whole, and the stop goes out behind it.
    await Promise.all([
      ask('embyPlayProcess', { ...at, position: 900, eventName: 'Pause', volumeLevel: 40 }),
      ask('stopEmbyPlay', at),
    ]);
    const session = await reports();
    expect(session.map(([what]) => what)).toEqual(['Playing', 'Progress', 'Stopped']);
    const common = { ItemId: itemId, MediaSourceId: film.MediaSources![1]!.Id };
    // The start named neither volume nor pause, so these are the defaults.
    expect(session[0]![1]).toMatchObject({ ...common, VolumeLevel: 100, IsPaused: false });
    // Milliseconds become ticks by a factor of 10,000: 900 gives 9,000,000. IsPaused was not told
    // and follows from the event name.
    expect(session[1]![1]).toMatchObject({
      ...{ ...common, PositionTicks: 9_000_000, RuntimeTicks: 260_000_000 },
      ...{ EventName: 'Pause', IsPaused: true, VolumeLevel: 40 },
    });
    expect(session[2]![1]).not.toHaveProperty('VolumeLevel');
    // One id in the three reports shows that they use the session begun by getEmbyPlayUrl and open
    // none of their own.
    const sessions = new Set(session.map(([, { PlaySessionId }]) => PlaySessionId));
    expect(sessions.size).toBe(1);
    await expect.poll(() => stops).toBe(1);
    // The server forgets beginnings, the phone does not; what is watched elsewhere is newer.
    const { UserData } = await repository.getMedia(connection, itemId);
    expect(UserData?.PlaybackPositionTicks).toBe(0);
    const position = async () =>
      ((await ask('getEmbyPlayUrl', question)) as Record<string, number>).playbackPositionMs;
    expect(await position()).toBe(1234);
    // Reported straight through the repository, past the player's callbacks, as a playback on
    // another device would be.
    const elsewhere = { itemId, mediaSourceId: '', playSessionId: '', duration: null };
    await repository.reportPlaybackStopped(connection, { ...elsewhere, position: 9000 });
    expect(await position()).toBe(9000);
  },
);

// The report of 1000 hangs under way, 3000 pushes out the waiting 2000, and the stop pushes out
// 3000 and calls off the first. The dropped reports resolve with null, so the questions still end.
test('a server that answers nothing any more hears the latest, and of the end at once', async () => {
  const { connection, player, ask, find, reports, control } = await startPlayer('jellyfin');
  const film = await find('远星：启程');
  await player.playEmby({ item: film, episodes: [], connection, versions: new Map() }, 0);
  const question = { itemId: film.Id, episodeId: '' };
  await ask('getEmbyPlayUrl', question);
  await ask('startEmbyPlay', { ...question, position: 0 });
  await control.setFault({ path: '/Sessions/Playing/Progress', noAnswer: true });
  const positions = [1000, 2000, 3000];
  // The stop waits until the first progress request has reached the server; otherwise that request
  // might be missing from the list below.
  await Promise.all([
    ...positions.map((position) => ask('embyPlayProcess', { ...question, position })),
    control
      .waitFor({ path: '/Sessions/Playing/Progress' })
      .then(() => ask('stopEmbyPlay', { ...question, position: 3100 })),
  ]);
  expect((await reports()).map(([what, { PositionTicks }]) => [what, PositionTicks])).toEqual([
    ['Playing', 0],
    ['Progress', 10_000_000],
    ['Stopped', 31_000_000],
  ]);
});

test('a server that goes away in the middle of a film does not take its end along', async () => {
  const { connection, player, ask, find, control, repository } = await startPlayer('emby');
  const film = await find('远星：启程');
  await player.playEmby({ item: film, episodes: [], connection, versions: new Map() }, 0);
  const question = { itemId: film.Id, episodeId: '' };
  const position = async () =>
    ((await ask('getEmbyPlayUrl', question)) as Record<string, number>).playbackPositionMs;
  // Asked for its effect: it begins the session that the reports belong to.
  await position();
  await ask('startEmbyPlay', { ...question, position: 0 });
  await ask('embyPlayProcess', { ...question, position: 9000, duration: 26_000 });
  await control.setFault({ path: '/emby/*', status: 503 });
  // The position is kept before the report is sent, so 15,000 counts although the server answers
  // 503.
  await ask('stopEmbyPlay', { ...question, position: 15_000, duration: 26_000 });
  await control.clearFaults();
  expect(await position()).toBe(15_000);

  const elsewhere = { itemId: film.Id!, mediaSourceId: '', playSessionId: '', position: 20_000 };
  // Date.now stands still two minutes ahead while the other playback is reported, and is put back
  // before the position is asked for.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 120_000);
  await repository.reportPlaybackStart(connection, elsewhere);
  await repository.reportPlaybackStopped(connection, { ...elsewhere, duration: null });
  clock.mockRestore();
  expect(await position()).toBe(20_000);
});

test('going back to an episode goes on where it was left, however slow the server is', async () => {
  const { connection, player, ask, find, control, repository } = await startPlayer('emby');
  const series = await find('雾港来信');
  const [season] = await repository.getSeasons(connection, series.Id!);
  const episodes = await repository.getEpisodes(connection, season!.Id!, series.Id!);
  await player.playEmby({ item: series, episodes, connection, versions: new Map() }, 0);
  const question = { itemId: series.Id, episodeId: episodes[0]!.Id };
  await ask('getEmbyPlayUrl', question);
  await ask('stopEmbyPlay', { ...question, position: 9000, duration: 22_000 });
  // Only the user's data hangs, not the address. getEmbyPlayUrl waits up to 3000 ms for it, then
  // goes on with the position kept here.
  await control.setFault({ path: '/emby/Users/*', noAnswer: true });
  expect(await ask('getEmbyPlayUrl', question)).toMatchObject({ playbackPositionMs: 9000 });
});

test('subtitles beside a film are given with an address that opens', async () => {
  const { connection, player, ask, find } = await startPlayer('jellyfin');
  const film = await find('远星：启程');
  await player.playEmby({ item: film, episodes: [], connection, versions: new Map() }, 0);
  const answer = (await ask('getEmbyPlayUrl', { itemId: film.Id })) as {
    subtitles: Record<string, string>[];
  };
  expect(answer.subtitles).toMatchObject([
    { id: '2', fileName: '中文 (SUBRIP).srt', format: 'srt', language: 'chi' },
  ]);
  // Fetched without a header, so the address has to carry the access itself.
  expect(await (await fetch(answer.subtitles[0]!.url!)).text()).toContain('三百光年外');
});

test.each([
  ['jellyfin', '/videos/i/s/subtitles/3/stream.pgssub?'],
  ['emby', '/emby/videos/i/s/subtitles/3/stream.sup?'],
] as const)('%s gives subtitles that are pictures under its own name for them', (kind, path) => {
  const stream = { Type: 'Subtitle', Codec: 'PGSSUB', Index: 3, IsExternal: true };
  // The reader fills in fields the stream lacks. With no DeliveryUrl given, the path is built from
  // item "i", source "s" and index 3.
  const { MediaSources } = PlaybackInfo({ MediaSources: [{ Id: 's', MediaStreams: [stream] }] });
  const place = { id: kind, name: kind, scheme: 'http', host: 'h', port: 1, createdAt: 1 };
  const connection = { ...EmbyConnectionEntity.create({ ...place, accessToken: 't' }) };
  const [found] = serverSubtitles(MediaSources[0]!, { ...connection, serviceType: kind }, 'i');
  // The format stays "sup" for both servers; just the ending in the address differs. ":1" is the
  // port.
  expect([found!.format, found!.url]).toEqual(['sup', expect.stringContaining(`:1${path}`)]);
});

test('an episode has its own address, and marks that its list does not carry', async () => {
  const { connection, player, repository, calls, ask, find } = await startPlayer('emby');
  const series = await find('雾港来信');
  const seasons = await repository.getSeasons(connection, series.Id!);
  const season = seasons.find(({ IndexNumber }) => IndexNumber === 1)!;
  const episodes = await repository.getEpisodes(connection, season.Id!, series.Id!);
  await player.playEmby({ item: series, episodes, connection, versions: new Map() }, 1);
  const [, second] = episodes;
  // itemId remains that of the series; episode id and name come from index 1.
  expect(calls).toMatchObject([{ itemId: series.Id, episodeId: second!.Id, name: second!.Name }]);
  const question = { itemId: series.Id, episodeId: second!.Id };
  expect(await ask('getEmbyPlayUrl', question)).toMatchObject({
    playUrl: expect.stringContaining(`/emby/videos/${second!.Id}/original.mp4?`),
  });
  expect(await ask('getEmbyIdList', question)).toHaveLength(12);
  // The answers are in microseconds, so 2,000,000 is two seconds. The three questions share one
  // request for the whole episode.
  const points = ['getEmbyIntroStart', 'getEmbyIntroEnd', 'getEmbyCreditsStart'];
  expect(await Promise.all(points.map((method) => ask(method, question)))).toEqual([
    2_000_000, 5_000_000, 17_000_000,
  ]);
});

test('a server that refuses leaves the player without an address, and the user knows why', async () => {
  const { connection, player, ask, find, control } = await startPlayer('emby');
  const film = await find('远星：启程');
  await player.playEmby({ item: film, episodes: [], connection, versions: new Map() }, 0);
  await control.setFault({ path: '/emby/Items/*', status: 500 });
  // The error is shown to the user first, then turned into null for the player.
  expect(await ask('getEmbyPlayUrl', { itemId: film.Id })).toBeNull();
  expect(dialogHost.toast?.text).toBe('服务器返回 500');
  await control.setFault({ path: '/emby/Items/*', status: 401 });
  expect(await ask('getEmbyPlayUrl', { itemId: film.Id })).toBeNull();
  expect(dialogHost.toast?.text).toBe('登录已失效，请重新登录该服务器');
  // No session is left from the refused questions, so the stop tries to begin one, is refused
  // again and still answers null.
  expect(await ask('stopEmbyPlay', { itemId: film.Id, position: 5 })).toBeNull();
});

const chapter = (StartPositionTicks: number, Name: string, MarkerType?: string) => ({
  ...{ StartPositionTicks, Name, MarkerType },
});
// Ticks are divided by 10 and rounded: 15 gives 2. A known marker outweighs the name, so a chapter
// named like the credits but marked IntroEnd is no creditsStart, and the next one at 20 gives 2.
// Markers match in either case.
test.each<[ChapterPoint, object[], number]>([
  ['introStart', [chapter(0, 'x'), chapter(15, 'Intro Start')], 2],
  ['introEnd', [chapter(10, '片尾')], 0],
  ['introEnd', [chapter(10, '片尾', 'IntroEnd')], 1],
  ['creditsStart', [chapter(10, '片尾', 'IntroEnd'), chapter(20, '片尾')], 2],
  ['creditsStart', [chapter(30, 'x', 'CREDITSSTART')], 3],
])('%s of %j', (point, Chapters, expected) => {
  expect(findPoint(EmbyItem({ Chapters }), point)).toBe(expected);
});
