import { type Ask, addressOf, type Extras, type Playback, type Skip } from './playback';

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
  readonly subtitles: readonly { fileName: string; format: string; url: string }[];
}

const points = ['getEmbyIntroStart', 'getEmbyIntroEnd', 'getEmbyCreditsStart'] as const;

/** Something of a media server, which wants to hear how the playback goes. */
export function serverPlayback(film: ServerFilm, ask: Ask): Playback {
  const { itemId, episodeId, name } = film;
  const asked = { itemId, episodeId };
  const answer = ask('getEmbyPlayUrl', asked) as Promise<Answer | null>;
  let isPaused = false;

  const following = async (): Promise<ServerFilm | null> => {
    const [ids, names] = (await Promise.all(
      ['getEmbyIdList', 'getEmbyNameList'].map((method) => ask(method, asked)),
    )) as [string[], string[]];
    const next = ids.indexOf(episodeId) + 1;
    return next > 0 && ids[next] ? { ...film, episodeId: ids[next], name: names[next]! } : null;
  };

  async function findExtras(): Promise<Extras> {
    const subtitles = (await answer)?.subtitles ?? [];
    // Times come in microseconds, 0 for those that nobody knows.
    const [start, end, credits] = await Promise.all(
      points.map(async (point) => Number(await ask(point, asked).catch(() => 0)) / 1000),
    );
    const skips: Skip[] = [];
    if (end! > start!) skips.push({ label: '跳过片头', from: start!, to: end! });
    if (credits && (await following())) skips.push({ label: '下一集', from: credits, to: null });
    return {
      subtitles: subtitles.map(({ fileName, format, url }) => ({
        label: fileName.replace(/\.\w+$/, ''),
        format,
        address: { url },
      })),
      skips,
    };
  }

  const tell = (method: string, news: object) =>
    void ask(method, { ...asked, ...news }).catch(() => {
      // Another playback has begun in the app, or its page is gone.
    });

  return {
    title: name,
    subtitle: '',
    address: answer.then((given) => {
      if (!given?.playUrl) return null;
      const { playUrl, AuthHeader } = given;
      return addressOf(playUrl, AuthHeader && JSON.stringify({ Authorization: AuthHeader }));
    }),
    position: answer.then((given) => given?.playbackPositionMs ?? 0),
    path: null,
    findExtras,
    async next() {
      const next = await following();
      return next && serverPlayback(next, ask);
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
