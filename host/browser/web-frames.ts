/*
 * Lays frames over the page as the host orders and passes what happens in them back on the same
 * channel. The host names a frame by id, while a message from a page is matched to its frame by
 * the window that sent it. A script's answer comes back as such a message too, so its promise
 * waits in a map under a run number until the result with that number arrives.
 */
import { notImplemented } from '../../src/host/call-link';
import type { SocketChannels } from '../../src/host/socket-channels';
import { above, element } from './element';

/** What a page from outside tells through `frame-bridge.ts`. */
export type FrameMessage =
  | { type: 'finished'; title: string }
  | { type: 'navigate'; url: string }
  | { type: 'result'; run: number; text: string };

interface OpenArgs {
  id: number;
  address: string;
  transparent?: boolean;
}

/** Draws the host's web views as frames over the app. */
export function drawWebViews(channels: SocketChannels): void {
  const channel = channels.methodChannel('web_view');
  const frames = new Map<number, HTMLIFrameElement>();
  const runs = new Map<number, (text: string) => void>();
  let lastRun = 0;

  function open({ id, address, transparent }: OpenArgs): void {
    const frame = element('iframe', {
      position: 'fixed',
      border: '0',
      zIndex: above,
      visibility: 'hidden',
      background: transparent ? 'transparent' : '#fff',
    });
    // Not among these: taking the app's place in the window.
    frame.sandbox.add('allow-scripts', 'allow-same-origin', 'allow-forms', 'allow-popups');
    frame.src = address;
    // Pages without the bridge, e.g. a picture, are known to be there by this alone.
    frame.addEventListener('load', () => tell('loaded', { id }));
    frames.set(id, frame);
    document.body.append(frame);
  }

  function place(frame: HTMLIFrameElement, args: Record<string, number>): void {
    for (const side of ['left', 'top', 'width', 'height'] as const) {
      frame.style[side] = `${args[side]}px`;
    }
    // A frame opens invisible and is first shown here, once it has a place. Moving a frame that
    // the host has hidden must not bring it back.
    if (!frame.dataset.hidden) frame.style.visibility = 'visible';
  }

  function setVisible(frame: HTMLIFrameElement, visible: boolean): void {
    frame.dataset.hidden = visible ? '' : 'true';
    // Without a width the frame has not been placed yet, so it stays invisible; the emptied mark
    // lets the next placing show it.
    frame.style.visibility = visible && frame.style.width ? 'visible' : 'hidden';
  }

  function run(frame: HTMLIFrameElement, script: string): Promise<string> {
    return new Promise((resolve) => {
      runs.set(++lastRun, resolve);
      frame.contentWindow?.postMessage({ run: lastRun, script }, '*');
    });
  }

  function tell(method: string, args: object): void {
    channel.invoke(method, args).catch((error) => console.warn('Web view:', error));
  }

  addEventListener('message', (event: MessageEvent<FrameMessage>) => {
    const found = [...frames].find(([, frame]) => frame.contentWindow === event.source);
    if (!found) return;
    const message = event.data;
    // A result settles its promise and goes no further. Other messages reach the host under their
    // type, with the frame's id written last so that it wins over an id in the message.
    if (message.type === 'result') {
      runs.get(message.run)?.(message.text);
      runs.delete(message.run);
    } else tell(message.type, { ...message, id: found[0] });
  });

  channel.setHandler((method, args) => {
    const { id } = args as { id: number };
    if (method === 'open') return open(args as OpenArgs);
    const frame = frames.get(id);
    // Opening is handled before this, as its id is not in the map yet. Calls for a closed frame
    // get null, whatever their method.
    if (!frame) return null;
    if (method === 'place') return place(frame, args as Record<string, number>);
    if (method === 'setVisible') return setVisible(frame, (args as { visible: boolean }).visible);
    if (method === 'run') return run(frame, (args as { script: string }).script);
    // Replacing keeps the frame's pages out of the history that stands in for the back key.
    if (method === 'load')
      return frame.contentWindow?.location.replace((args as { address: string }).address);
    if (method !== 'close') throw notImplemented(method);
    frames.delete(id);
    return frame.remove();
  });
}
