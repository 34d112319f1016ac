import { notImplemented } from '../../src/host/call-link';
import type { SocketChannels } from '../../src/host/socket-channels';
import { SoundMeter } from './sound-meter';

/** A song as the app hands it over, and where the page finds its sound. */
interface Song {
  address: string;
  url: string;
  title: string;
  artist: string;
  album: string;
  coverUrl: string;
  rawInform: string;
  currentIndex: number;
  autoPlay: boolean;
}

/** How often a running song says where it is, in milliseconds. */
const PACE = 250;

/** Plays songs without covering anything, and tells how it goes. */
export function playMusic(channels: SocketChannels): { pause(): void } {
  const channel = channels.methodChannel('music');
  const audio = new Audio();
  const meter = new SoundMeter(audio, report);
  let song: Song | null = null;
  let timer: ReturnType<typeof setInterval> | undefined;

  function report(event: string, values: object = {}): void {
    // The app may be loading anew; the next report will reach it.
    channel.invoke('report', { event, ...values }).catch(() => {});
  }

  function state(): object | null {
    if (!song) return null;
    const { address: _address, autoPlay: _autoPlay, ...told } = song;
    return {
      ...told,
      initialized: true,
      playing: !audio.paused && !audio.ended,
      preparing: false,
      buffering: !audio.paused && audio.readyState < HTMLMediaElement.HAVE_FUTURE_DATA,
      positionMs: Math.round(audio.currentTime * 1000),
      durationMs: Number.isFinite(audio.duration) ? Math.round(audio.duration * 1000) : 0,
    };
  }

  const tell = (event: string) => () => {
    const values = state();
    if (values) report(event, values);
  };

  function reset(): null {
    song = null;
    clearInterval(timer);
    audio.pause();
    audio.removeAttribute('src');
    audio.load();
    return null;
  }

  async function play(next: Song): Promise<null> {
    reset();
    song = next;
    audio.src = next.address;
    timer = setInterval(() => !audio.paused && tell('progress')(), PACE);
    // What cannot be played comes as an event of the element, below.
    if (next.autoPlay) audio.play().catch(() => {});
    return null;
  }

  audio.addEventListener('loadedmetadata', tell('prepared'));
  audio.addEventListener('waiting', tell('buffering'));
  audio.addEventListener('playing', tell('resumed'));
  audio.addEventListener('pause', () => !audio.ended && tell('paused')());
  audio.addEventListener('seeked', tell('state'));
  audio.addEventListener('ended', () => song && report('completed'));
  audio.addEventListener('error', async () => {
    const failed = song;
    const { error } = audio;
    if (!failed || !error) return;
    const code = await reasonOf(error, failed.address);
    // Meanwhile somebody may have chosen another song.
    if (song !== failed) return;
    // The element would go on calling itself playing.
    reset();
    report('error', { code, message: error.message || '无法播放' });
  });

  channel.setHandler((method, args) => {
    switch (method) {
      case 'play':
        return play(args as Song);
      case 'getState':
        return state();
      case 'resetPlayer':
      case 'stop':
        return reset();
      case 'pause':
        audio.pause();
        return null;
      case 'resume':
        if (song) void audio.play().catch(() => {});
        return null;
      case 'seekTo':
        audio.currentTime = (args as { positionMs: number }).positionMs / 1000;
        return null;
      case 'setVuMeterEnabled':
        meter.enable((args as { enabled: boolean }).enabled);
        return null;
      default:
        throw notImplemented(method);
    }
  });

  return { pause: () => audio.pause() };
}

/** Whether the file can be read is known within this time, in milliseconds. */
const PATIENCE = 5000;

/** A browser calls whatever it cannot play a wrong format: a look at the file tells more. */
async function reasonOf({ code }: MediaError, address: string): Promise<string> {
  const asked = { headers: { range: 'bytes=0-0' }, signal: AbortSignal.timeout(PATIENCE) };
  const answer = await fetch(address, asked).catch(() => null);
  void answer?.body?.cancel();
  if (answer?.status === 404 || answer?.status === 410) return 'missing';
  // An empty file has no first byte to send.
  const isThere = answer !== null && (answer.ok || answer.status === 416);
  return isThere && code !== MediaError.MEDIA_ERR_NETWORK ? 'unreadable' : 'unreachable';
}
