import { notImplemented } from '../../../src/host/call-link';
import type { SocketChannels } from '../../../src/host/socket-channels';
import type { PanelText } from '../../player/menus';
import type { Skip } from '../../player/skips';
import type { Cue } from '../../player/subtitle-text';
import type { ButtonText } from './button-row';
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
  speed: number;
  buttons: ButtonText[];
  cues: Cue[];
  skips: Skip[];
  panel: PanelText;
  isQuestion: boolean;
  canRetry: boolean;
}

/** What the host tells a view about its film, each in a word. */
const messages: Readonly<Record<string, (view: PlayerView, args: PlayerArgs) => void>> = {
  load: (view, { address, position }) => view.load(address, position),
  change: (view, { address }) => view.change(address),
  say: (view, { text }) => view.say(text),
  lost: (view, { text }) => view.stop(text, 'waits'),
  refuse: (view, { text, canRetry }) => view.stop(text, canRetry ? 'offers' : 'ends'),
  speed: (view, { speed }) => view.setSpeed(speed),
  buttons: (view, { buttons }) => view.buttons.show(buttons),
  subtitle: (view, { cues }) => view.subtitles.show(cues),
  skips: (view, { skips }) => view.skips.set(skips),
  panel: (view, { panel, isQuestion }) => view.menu.show(panel, { isQuestion }),
  leave: () => history.back(),
};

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
    const ask = (method: string, args: object = {}) =>
      channel.invoke(method, { id, ...args }) as Promise<PanelText | null>;
    const view = new PlayerView(title, subtitle, {
      leave: () => history.back(),
      failed: (isCut, position) => void ask('failed', { isCut, position }).catch(() => {}),
      retry: () => void ask('retry').catch(() => {}),
      ended: () => void channel.invoke('ended', { id }).catch(() => {}),
      moved: (position, duration, isPause) => {
        if (Math.abs(position - kept) < (isPause ? 200 : PACE)) return;
        kept = position;
        channel.invoke('position', { id, position, duration }).catch(() => {});
      },
      changed: (state, position, duration) =>
        void channel.invoke('changed', { id, state, position, duration }).catch(() => {}),
      began: (duration) => void ask('began', { duration }).catch(() => {}),
      menu: (name, position, duration) => ask('menu', { name, position, duration }),
      choose: (index) => ask('choose', { index }),
      back: () => ask('back'),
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
    if (shown?.view.menu.closeIfOpen()) {
      // The player keeps its place in the history.
      history.pushState({ player: true }, '');
      return;
    }
    if (!shown) return;
    shown.view.remove();
    channel.invoke('closed', { id: shown.id }).catch(() => {});
    shown = null;
  });

  channel.setHandler((method, args) => {
    if (method === 'open') return open(args as PlayerArgs);
    const told = args as PlayerArgs;
    if (shown?.id !== told.id) return null;
    const tell = messages[method];
    if (!tell) throw notImplemented(method);
    tell(shown.view, told);
    return null;
  });
}
