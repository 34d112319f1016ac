import type { MediaAddress } from './media-source';
import { type Ask, addressOf, type Playback } from './playback';
import type { Skip } from './skips';

/** What the app says of a film or an episode of a media server. */
export interface ServerFilm {
  readonly itemId: string;
  /** Empty for a film. */
  readonly episodeId: string;
  readonly name: string;
}

interface Answer {
  readonly playUrl: string;
  readonly playbackPositionMs: number;
  readonly AuthHeader: string;
  readonly subtitles: readonly { fileName: string; url: string }[];
}

/** Something of a media server, which wants to hear how the playback goes. */
export function serverPlayback(film: ServerFilm, ask: Ask): Playback {
  const { itemId, episodeId, name } = film;
  const asked = { itemId, episodeId };
  const find = () => ask('getEmbyPlayUrl', asked) as Promise<Answer | null>;
  let answer = find();
  let isPaused = false;

  async function findEpisodes(): Promise<ServerFilm[]> {
    const [ids, names] = (await Promise.all(
      ['getEmbyIdList', 'getEmbyNameList'].map((method) => ask(method, asked)),
    )) as [string[], string[]];
    return ids.map((id, index) => ({ itemId, episodeId: id, name: names[index] ?? '' }));
  }

  /** Times come in microseconds, 0 for those that nobody knows. */
  async function findSkips(): Promise<Skip[]> {
    const [start, end, credits] = (await Promise.all(
      ['getEmbyIntroStart', 'getEmbyIntroEnd', 'getEmbyCreditsStart'].map(
        async (point) => Number(await ask(point, asked)) / 1000,
      ),
    )) as [number, number, number];
    const skips: Skip[] = [];
    if (end > start) skips.push({ name: '片头', from: start, to: end });
    if (credits > 0) skips.push({ name: '片尾', from: credits, to: null });
    return skips;
  }

  const tell = (method: string, news: object) =>
    void ask(method, { ...asked, ...news }).catch(() => {
      // Another playback has begun in the app, or its page is gone.
    });

  return {
    title: name,
    subtitle: '',
    address: answer.then(addressIn),
    async renew() {
      answer = find();
      return addressIn(await answer);
    },
    get position() {
      return answer.then((given) => given?.playbackPositionMs ?? 0);
    },
    path: null,
    async next() {
      const episodes = await findEpisodes();
      const playing = episodes.findIndex((episode) => episode.episodeId === episodeId);
      const next = playing < 0 ? undefined : episodes[playing + 1];
      return next ? serverPlayback(next, ask) : null;
    },
    episodes: async () =>
      (await findEpisodes()).map((episode) => ({
        label: episode.name,
        isPlaying: episode.episodeId === episodeId,
        play: () => serverPlayback(episode, ask),
      })),
    skips: findSkips,
    subtitles: {
      own: async () =>
        ((await answer)?.subtitles ?? []).map(({ fileName, url }) => ({
          name: fileName,
          address: async () => ({ url }),
        })),
      places: [],
    },
    save: (position, duration) =>
      tell('embyPlayProcess', { eventName: 'TimeUpdate', position, duration, isPaused }),
    changed(state, position, duration) {
      isPaused = state === 'paused';
      if (state === 'begun') tell('startEmbyPlay', { position });
      else if (state === 'left') tell('stopEmbyPlay', { position, duration });
      else {
        const eventName = isPaused ? 'Pause' : 'Unpause';
        tell('embyPlayProcess', { eventName, position, duration, isPaused });
      }
    },
  };
}

function addressIn(given: Answer | null): MediaAddress | null {
  if (!given?.playUrl) return null;
  const { playUrl, AuthHeader } = given;
  return addressOf(playUrl, AuthHeader && JSON.stringify({ Authorization: AuthHeader }));
}
