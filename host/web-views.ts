/*
 * Lets pages of the app open and steer views of foreign sites. Calls from a page arrive on
 * `host.web_view`, change the view's record and go on to the layer, which draws the frame; the
 * layer's reports come back on `web_view` and reach the page as events. The records are shared
 * with `FramedSites`, which gives out the frames' addresses and answers the requests for them.
 */
import { notImplemented } from '../src/host/call-link';
import type { WebViewEvent } from '../src/host/host';
import { FramedSites, type View } from './framed-sites';
import { bundle } from './layer-script';
import type { RunningServer } from './server';

/**
 * Pages of other servers. The host fetches them and serves them under names that end in
 * ".localhost", so that the browser keeps them apart from the app; the layer draws them in frames.
 */
export function serveWebViews(server: RunningServer): void {
  /** By the page that opened them and the number that it chose. */
  const views = new Map<string, View>();
  // Pages choose their numbers independently, so two of them may both have a view 1.
  const nameOf = (page: string, id: number) => `${page}/${id}`;
  const sites = new FramedSites(server.guard.port, bundle('browser/frame-bridge.ts'), {
    // Only a plain false forbids an address; an answer of null lets it through.
    allow: async (view, url) =>
      (await server.call('host.web_view', 'allow', { id: view.id, url }, view.page)) !== false,
    tell,
  });
  server.foreignHost = (request, response) => sites.answer(request, response);

  function tell(view: View, event: WebViewEvent): void {
    // A page that was reloaded no longer knows the view; then nobody waits for its events.
    server.call('host.web_view', 'event', { id: view.id, event }, view.page).catch(() => {});
  }

  async function load(view: View, url: string): Promise<void> {
    // An invalid address throws here, before the layer hears of it. `URL` also brings it into
    // normal form, adding the slash after a bare host.
    view.expected = new URL(url).href;
    const args = { id: view.id, address: sites.address(view, url) };
    await server.layer.call('web_view', 'load', args, view.page);
  }

  async function goBack(view: View): Promise<boolean> {
    const url = view.visited.at(-2);
    if (url === undefined) return false;
    // Both go, because the finished load adds its page again: from A, B the list becomes empty,
    // then A. With one page there is nothing to go back to.
    view.visited.splice(-2);
    await load(view, url);
    return true;
  }

  async function open(args: OpenArgs, page: string): Promise<void> {
    const { id, url, userAgent, textZoom, transparent } = args;
    const view: View = {
      id,
      page,
      userAgent,
      textZoom,
      expected: new URL(url).href,
      current: url,
      bridged: false,
      visited: [],
      storages: new Map(),
    };
    // Known before the layer draws it, so that its first reports find the view.
    views.set(nameOf(page, id), view);
    const address = sites.address(view, url);
    await server.layer.call('web_view', 'open', { id, address, transparent }, page);
  }

  server.handle('host.web_view', async (method, args, { page }) => {
    if (method === 'clearData') return sites.clearData();
    if (method === 'open') return open(args as OpenArgs, page);
    const { id, url } = args as { id: number; url: string };
    const view = views.get(nameOf(page, id));
    // Late calls for a closed view end here quietly.
    if (!view) return null;
    if (method === 'load') return load(view, url);
    if (method === 'reload') return load(view, view.current);
    if (method === 'goBack') return goBack(view);
    if (method === 'close') {
      // Forgotten first, then the call goes on to the layer below like `place`, `setVisible` and
      // `run`; reports that still come in are dropped.
      views.delete(nameOf(page, id));
      sites.forget(view);
    } else if (!['place', 'setVisible', 'run'].includes(method)) throw notImplemented(method);
    return server.layer.call('web_view', method, args, page);
  });

  server.layer.handle('web_view', async (method, args, { page }) => {
    const { id, url, title } = args as { id: number; url: string; title: string };
    const view = views.get(nameOf(page, id));
    if (!view) return;
    if (method === 'navigate') {
      // A permitted navigation takes the same way as a load by the app; otherwise nothing is
      // loaded.
      if (await sites.mayNavigate(view, url)) await load(view, url);
    } else if (method === 'finished' || !view.bridged) {
      // Without a bridge, other reports than `finished` count as the end of loading too. A reload
      // finishes on the page that is already last and must not add it twice, or going back would
      // stay where it is.
      if (view.visited.at(-1) !== view.current) view.visited.push(view.current);
      tell(view, { type: 'finished', url: view.current, title: title ?? '' });
    }
  });
}

interface OpenArgs {
  id: number;
  url: string;
  userAgent?: string;
  transparent?: boolean;
  textZoom?: number;
}
