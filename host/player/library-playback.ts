import { readText } from './app-answers';
import { libraryDefinitions, librarySkips } from './library-answers';
import type { MediaAddress } from './media-source';
import { type Ask, fileName, type MediaMap, type Playback } from './playback';
import type { AddressOf } from './source-subtitles';
import type { SubtitleOffer } from './subtitles';

/** The `User-Agent` under which a kind of source hands out its files. */
type Agents = Readonly<Record<string, string>>;

/** These drives give files only to whoever has asked for their addresses: to the app. */
export function driveAgents(settings: Readonly<Record<string, string>>): Agents {
  const apis = { 115: settings.pan115ApiAddress, baidu: settings.baiduApiAddress };
  return Object.fromEntries(
    Object.entries(apis).flatMap(([type, address]) =>
      address ? [[type, new URL(address).hostname]] : [],
    ),
  );
}

/** The player asks these at once; the app may answer late, in any order, or not at all. */
const questions = ['getPlayUrl', 'getDeviceConnection', 'getHistory', 'getPlayList'] as const;
type Question = (typeof questions)[number];

export interface LibraryTools {
  readonly agents?: Agents;
  /** The subtitles of a file; `addressOf` adds what must be sent along to read one. */
  subtitles?(media: MediaMap, ask: Ask, addressOf: AddressOf): SubtitleOffer;
}

/** A file of the library: the app is asked for everything about it. */
export function libraryPlayback(media: MediaMap, ask: Ask, tools: LibraryTools = {}): Playback {
  const answers = askAll(media, ask);
  const agent = tools.agents?.[String(media.scraperType)];
  const isSeries = media.mediaType === 'tv';
  const follow = (episode: MediaMap) => libraryPlayback(episode, ask, tools);
  const addressOf: AddressOf = (file, url) =>
    readAddress(url, () => ask('getDeviceConnection', file).catch(() => null), agent);
  const orNothing = (url: unknown, read: (url: string) => Promise<MediaAddress>) =>
    typeof url === 'string' && url !== '' ? read(url) : null;
  return {
    title: String((isSeries ? media.name : media.title) || fileName(String(media.path))),
    subtitle: isSeries && media.episode ? `第${media.season ?? 1}季 第${media.episode}集` : '',
    address: answers.getPlayUrl.then((answer) =>
      orNothing(answer, (url) => readAddress(url, () => answers.getDeviceConnection, agent)),
    ),
    renew: async () => orNothing(await ask('getPlayUrl', media), (url) => addressOf(media, url)),
    position: answers.getHistory.then((position) => Number(position) || 0),
    path: String(media.path),
    async next() {
      const episodes = episodesOf(media, await answers.getPlayList);
      const playing = episodes.findIndex(({ thirdPartId }) => thirdPartId === media.thirdPartId);
      const next = playing < 0 ? undefined : episodes[playing + 1];
      return next ? follow(next) : null;
    },
    save(position, duration) {
      // Without a number the app would take a film for the first episode of something.
      const episode = media.episode ?? (isSeries ? 1 : 0);
      ask('saveHistory', { ...media, episode, position, duration }).catch(() => {
        // Another playback has begun in the app, or its page is gone: nobody keeps the position.
      });
    },
    definitions: () => libraryDefinitions(media, ask, addressOf),
    async episodes() {
      return episodesOf(media, await answers.getPlayList).map((episode) => ({
        label: `第${episode.episode}集`,
        isPlaying: episode.thirdPartId === media.thirdPartId,
        play: () => follow(episode),
      }));
    },
    skips: (duration) => librarySkips(media, ask, duration),
    skipsNeedConsent: true,
    subtitles: tools.subtitles?.(media, ask, addressOf),
  };
}

/** The list holds a text of JSON for each episode, in their order. */
function episodesOf(media: MediaMap, list: unknown): MediaMap[] {
  if (!Array.isArray(list)) return [];
  return list.map((text) => {
    const { thirdPartId, episodeNumber: episode, seasonNumber } = JSON.parse(text);
    return { ...media, thirdPartId, episode, season: seasonNumber ?? media.season };
  });
}

function askAll(media: MediaMap, ask: Ask): Record<Question, Promise<unknown>> {
  // No order is promised, so none may be relied on.
  const shuffled = questions
    .map((question) => ({ question, place: Math.random() }))
    .sort((one, other) => one.place - other.place);
  return Object.fromEntries(
    shuffled.map(({ question }) => {
      const answer = ask(question, media);
      // Without an address there is nothing to play; without the others the player goes on.
      return [question, question === 'getPlayUrl' ? answer : answer.catch(() => null)];
    }),
  ) as Record<Question, Promise<unknown>>;
}

async function readAddress(
  url: string,
  askLogin: () => Promise<unknown>,
  agent?: string,
): Promise<MediaAddress> {
  if (url.startsWith('/')) return { url };
  if (agent) return { url, headers: { 'user-agent': agent } };
  const login = await askLogin();
  if (typeof login !== 'string' || login === '') return { url };
  const { username, password } = readText(login);
  const code = Buffer.from(`${username ?? ''}:${password ?? ''}`).toString('base64');
  return { url, headers: { authorization: `Basic ${code}` } };
}
