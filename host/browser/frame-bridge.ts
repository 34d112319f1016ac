import { giveStorage } from './frame-storage';
import type { FrameMessage } from './web-frames';

/**
 * Runs first in every page from outside that the host shows. The page sits on an origin of the
 * host; this leads its steps to other servers back through the host, and runs the app's scripts.
 */
interface NavigateEvent extends Event {
  destination: { url: string };
  navigationType: string;
  formData: FormData | null;
  hashChange: boolean;
  downloadRequest: string | null;
}

// The parent may be a page of another site that has put this one into a frame: only the app is heard
// and told.
const { app, zoom } = document.currentScript!.dataset;

// A page without an origin has no storage anywhere.
if (window.origin !== 'null') {
  giveStorage('localStorage');
  giveStorage('sessionStorage');
}

function tell(message: FrameMessage): void {
  parent.postMessage(message, app!);
}

function leave(url: string): void {
  const target = new URL(url, location.href);
  if (target.origin === location.origin) location.replace(target);
  else tell({ type: 'navigate', url: target.href });
}

addEventListener('load', () => tell({ type: 'finished', title: document.title }));

// Links to apps ("launcher://…") start no navigation that the page could see, so taps are read.
addEventListener('click', (event) => {
  const link = (event.target as Element | null)?.closest?.<HTMLAnchorElement>('a[href]');
  if (!link || event.defaultPrevented || link.getAttribute('href')?.startsWith('#')) return;
  if (link.protocol === 'javascript:') return;
  event.preventDefault();
  leave(link.href);
});

const navigation = (window as unknown as { navigation?: EventTarget }).navigation;
navigation?.addEventListener('navigate', (event) => {
  const { destination, navigationType, formData, hashChange } = event as NavigateEvent;
  const elsewhere = new URL(destination.url).origin !== location.origin;
  if (hashChange || formData || (!elsewhere && navigationType !== 'push')) return;
  if (!event.cancelable) return;
  event.preventDefault();
  leave(destination.url);
});

addEventListener('message', async (event) => {
  if (event.source !== parent || event.origin !== app) return;
  if (typeof event.data?.script !== 'string') return;
  let result: unknown;
  try {
    // Called by another name, it runs the app's script in the page's scope, not in ours.
    // biome-ignore lint/security/noGlobalEval: running the app's scripts is what this is for
    const evaluate = window.eval;
    result = await evaluate(event.data.script);
  } catch (error) {
    result = String(error);
  }
  const text = typeof result === 'string' ? result : (JSON.stringify(result) ?? 'null');
  tell({ type: 'result', run: event.data.run, text });
});

if (zoom) document.documentElement.style.zoom = `${zoom}%`;
