/*
 * Plays songs from three pages in turn against one test server. Each page opens two connections:
 * over one the app calls the host, over the other the host calls the page's player, whose handler
 * notes each method in `asked`. The order matters: the old page must have played and closed before
 * the new one starts, and the new one must be playing before the third takes over.
 */
import { expect, onTestFinished, test } from 'vitest';
import { SocketChannels } from '../src/host/socket-channels';
import { serveMusic } from './music';
import { placeOf, startTestServer } from './test-place';

test('after the page was loaded anew, songs start at once, and only its player is heard', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  serveMusic(server);
  const openPage = async (name: string) => {
    const place = placeOf(server);
    // Both connections carry the same page name, by which the host matches a caller with its
    // player.
    const openSocket = (path: string) => place.openSocket(`${path}?page=${name}`);
    const open = (path: string) => new SocketChannels({ ...place, openSocket }, path);
    const [app, layer] = [open('/channels'), open('/layer')];
    const asked: string[] = [];
    const player = layer.methodChannel('music');
    player.setHandler((method) => void asked.push(method));
    await Promise.all([app.greeted, layer.greeted]);
    const close = () => [app, layer].forEach((channels) => channels.close());
    onTestFinished(close);
    return { close, asked, app, host: app.methodChannel('music_playback'), player };
  };
  const old = await openPage('old');
  await old.host.invoke('play', { url: '/storage/emulated/0/a.mp3' });
  old.close();
  const page = await openPage('new');
  // For so long the host waits for a page that does not answer.
  const patience = server.layer.call('music', 'getState', null, 'nobody').catch(() => 'late');
  const start = async () => {
    for (const method of ['getState', 'resetPlayer']) await page.host.invoke(method);
    await page.host.invoke('play', { url: '/storage/emulated/0/b.mp3' });
  };
  // `start` resolves to undefined, so `late` wins only if the host was still waiting for a silent
  // page.
  expect(await Promise.race([start(), patience])).not.toBe('late');
  expect(page.asked).toEqual(['getState', 'resetPlayer', 'play']);

  const other = await openPage('other');
  await other.host.invoke('play', { url: '/storage/emulated/0/c.mp3' });
  // The host does not wait for the former player's reset, so it may arrive after `play` has
  // returned.
  await expect.poll(() => page.asked.at(-1)).toBe('resetPlayer');
  const heard: unknown[] = [];
  page.app.eventChannel('music_playback/events').listen((event) => heard.push(event));
  // The page is listened to once an answer has come after it.
  await page.host.invoke('getState');
  // Now `other` plays, so this report is dropped. It goes first: if it were passed on, `heard`
  // would hold two events.
  await page.player.invoke('report', { event: 'paused' });
  await other.player.invoke('report', { event: 'progress' });
  await expect.poll(() => heard).toEqual([{ event: 'progress' }]);
});
