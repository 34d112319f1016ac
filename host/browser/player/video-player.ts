import { notImplemented } from '../../../src/host/call-link';
import type { SocketChannels } from '../../../src/host/socket-channels';
import { PlayerView } from './player-view';

/** How often a running film's position is kept, in milliseconds of its own time. */
const PACE = 5000;

interface PlayerArgs {
  id: number;
  title: string;
  subtitle: string;
  address: string;
  position: number;
  text: string;
}

/**
 * Covers the app with the player; the back key, or its arrow, leads back to the app. `opened` hears
 * of each film that begins.
 */
export function drawPlayer(channels: SocketChannels, { opened = () => {} } = {}): void {
  const channel = channels.methodChannel('player');
  let shown: { id: number; view: PlayerView } | null = null;

  function open({ id, title, subtitle }: PlayerArgs): void {
    opened();
    const covers = shown !== null;
    shown?.view.remove();
    let kept = 0;
    const view = new PlayerView(title, subtitle, {
      leave: () => history.back(),
      failed: async () => view.say(String(await channel.invoke('explain', { id }))),
      ended: () => void channel.invoke('ended', { id }).catch(() => {}),
      moved: (position, duration, isPause) => {
        if (Math.abs(position - kept) < (isPause ? 200 : PACE)) return;
        kept = position;
        channel.invoke('position', { id, position, duration }).catch(() => {});
      },
    });
    shown = { id, view };
    document.body.append(view.element);
    view.focus();
    // The back key takes this entry away, and the app's own entries stay as they are.
    if (!covers) history.pushState({ player: true }, '');
  }

  document.addEventListener('visibilitychange', () => {
    if (document.hidden) shown?.view.keepPosition();
  });

  addEventListener('popstate', () => {
    shown?.view.remove();
    shown = null;
  });

  channel.setHandler((method, args) => {
    const { id, address, position, text } = args as PlayerArgs;
    if (method === 'open') return open(args as PlayerArgs);
    if (shown?.id !== id) return null;
    if (method === 'load') return shown.view.load(address, position);
    if (method === 'say') return shown.view.say(text);
    throw notImplemented(method);
  });
}
