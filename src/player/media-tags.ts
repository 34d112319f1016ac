import { errorText } from '../base/mask-secrets';
import type { Unsubscribe } from '../host/host';
import { logcatd, logcate } from '../host/log';
import type { PlayerServices } from './player-services';

/** Keeps what the player tells about the streams of a file: events of the form "path|tag". */
export function mediaTagListener({ host, repository }: PlayerServices) {
  let stop: Unsubscribe = () => {};

  async function store(event: unknown, playing: string): Promise<void> {
    const read = readMediaTag(event, playing);
    if (read) await repository.setMediaTag(read.path, read.tag);
  }

  /** Begins anew for each playback, which asks the host to send again. */
  return (playing: string): void => {
    stop();
    stop = host.eventChannel('parse_media_info').listen(
      (event) => {
        logcatd(`parse_media_info: ${event}`);
        store(event, playing).catch((error) => logcate(`setMediaTag: ${errorText(error)}`));
      },
      (error) => logcate(`parse_media_info: ${errorText(error)}`),
    );
  };
}

/** A file name may hold "|", too, so the file that is playing is looked for first. */
function readMediaTag(event: unknown, playing: string): { path: string; tag: string } | null {
  if (typeof event !== 'string' || !event.includes('|')) return null;
  const path = event.startsWith(`${playing}|`) ? playing : event.slice(0, event.indexOf('|'));
  const [tag = ''] = event.slice(path.length + 1).split('|');
  return { path, tag };
}
