import { isJsonObject } from '../../src/base/json';
import type { MediaAddress } from './media-source';

/** Calls the app's handler for the player's questions. */
export type Ask = (method: string, args: unknown) => Promise<unknown>;

/** What the player knows of the thing that it plays; some of it only after asking the app. */
export interface Playback {
  readonly title: string;
  readonly subtitle: string;
  /** Null: there is none, and the app has told the user why. */
  readonly address: Promise<MediaAddress | null>;
  /** Where to go on, in milliseconds. */
  readonly position: Promise<number>;
  /** The media path key of a library file. */
  readonly path: string | null;
  /** What follows by itself: the next episode of a series, or nothing. */
  next(): Promise<Playback | null>;
  /** Keeps where the user is; times are in milliseconds. */
  save(position: number, duration: number): void;
}

/** An address as the app gives it, with its headers as JSON text. */
export function addressOf(url: string, header = ''): MediaAddress {
  const headers = header ? JSON.parse(header) : {};
  return { url, headers, secretHeaders: secretsAmong(headers) };
}

/** A ready address; the app is asked nothing. */
export function plainPlayback({ url, header }: { url: string; header?: string }): Playback {
  return {
    title: fileName(url),
    subtitle: '',
    address: Promise.resolve(addressOf(url, header)),
    position: Promise.resolve(0),
    path: null,
    next: async () => null,
    save: () => {},
  };
}

/** Only what says who asks goes on to other hosts: any other header may hold a login. */
function secretsAmong(headers: Record<string, string>): string[] {
  return Object.keys(headers).filter((name) => !/^(user-agent|referer)$/i.test(name));
}

type MediaMap = Readonly<Record<string, unknown>>;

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

/** The player asks all of these at once; the app may answer late, in any order, or not at all. */
const questions = [
  'getPlayUrl',
  'getDeviceConnection',
  'getHistory',
  'getPlayList',
  'getPlayUrlInfo',
  'getExternalSubFileList',
] as const;
type Question = (typeof questions)[number];

/** A file of the library: the app is asked for everything about it. */
export function libraryPlayback(media: MediaMap, ask: Ask, agents: Agents = {}): Playback {
  const answers = askAll(media, ask);
  const isSeries = media.mediaType === 'tv';
  return {
    title: String((isSeries ? media.name : media.title) || fileName(String(media.path))),
    subtitle: isSeries && media.episode ? `第${media.season ?? 1}季 第${media.episode}集` : '',
    address: readAddress(answers, agents[String(media.scraperType)]),
    position: answers.getHistory.then((position) => Number(position) || 0),
    path: String(media.path),
    async next() {
      const following = nextEpisode(media, await answers.getPlayList);
      return following && libraryPlayback(following, ask, agents);
    },
    save(position, duration) {
      // Without a number the app would take a film for the first episode of something.
      const episode = media.episode ?? (isSeries ? 1 : 0);
      ask('saveHistory', { ...media, episode, position, duration }).catch(() => {
        // Another playback has begun in the app, or its page is gone: nobody keeps the position.
      });
    },
  };
}

/** The list holds a text of JSON for each episode, in their order. */
function nextEpisode(media: MediaMap, list: unknown): MediaMap | null {
  if (!Array.isArray(list)) return null;
  const episodes = list.map((text) => JSON.parse(text));
  const playing = episodes.findIndex(({ thirdPartId }) => thirdPartId === media.thirdPartId);
  const next = playing < 0 ? null : episodes[playing + 1];
  if (!next) return null;
  const { thirdPartId, episodeNumber: episode, seasonNumber } = next;
  return { ...media, thirdPartId, episode, season: seasonNumber ?? media.season };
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
  answers: Record<'getPlayUrl' | 'getDeviceConnection', Promise<unknown>>,
  agent?: string,
): Promise<MediaAddress | null> {
  const url = await answers.getPlayUrl;
  if (typeof url !== 'string' || url === '') return null;
  if (url.startsWith('/')) return { url };
  if (agent) return { url, headers: { 'user-agent': agent } };
  const login = await answers.getDeviceConnection;
  if (typeof login !== 'string' || login === '') return { url };
  const { username, password } = readLogin(login);
  const code = Buffer.from(`${username ?? ''}:${password ?? ''}`).toString('base64');
  return { url, headers: { authorization: `Basic ${code}` } };
}

function readLogin(text: string): Record<string, unknown> {
  const login: unknown = JSON.parse(text);
  return isJsonObject(login) ? login : {};
}

/** The last part of a path or address, without what may be secret behind it. */
function fileName(url: string): string {
  const isWeb = /^https?:/i.test(url);
  const path = isWeb ? url.replace(/[?#].*$/s, '') : url;
  const name = path.slice(path.lastIndexOf('/') + 1);
  try {
    return isWeb ? decodeURIComponent(name) : name;
  } catch {
    return name;
  }
}
