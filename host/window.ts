import { randomBytes } from 'node:crypto';
import { notImplemented } from '../src/host/call-link';
import type { WechatAnswer } from '../src/host/host';
import type { HostServer } from './service';

export interface WindowControls {
  /** Answers a WeChat login at once; without it a dialog asks the user. */
  answerWechat: ((state: string) => WechatAnswer) | null;
  /** Whether the phone has the Guangya drive's app; null: a dialog asks the user. */
  hasDriveApp: boolean | null;
  /** Addresses that the app opened outside, latest last. */
  opened: string[];
}

/** Leaving the app, opening other apps, and WeChat, which is one of them. */
export function serveWindow(server: HostServer): WindowControls {
  const controls: WindowControls = { answerWechat: null, hasDriveApp: null, opened: [] };

  server.handle('host.app', async (method, args) => {
    if (method === 'exit') return server.layer.call('window', 'exit');
    // A browser's window has no status bar over the page.
    if (method === 'setLightBars') return null;
    if (method === 'setWide') return server.layer.call('window', 'setWide', args);
    if (method === 'share') return server.layer.call('window', 'share', args);
    if (method !== 'openOutside') throw notImplemented(method);
    const { url } = args as { url: string };
    controls.opened.push(url);
    if (/^gyp:/i.test(url)) {
      return controls.hasDriveApp ?? server.layer.call('window', 'askForApp');
    }
    // Addresses of other kinds belong to apps of a phone, and none is installed here.
    if (!/^(https?|mailto):/i.test(url)) return false;
    await server.layer.call('window', 'open', { url });
    return true;
  });

  server.handle('host.wechat', (method, args) => {
    if (method === 'register' || method === 'isInstalled') return true;
    if (method !== 'requestLogin') throw notImplemented(method);
    void login((args as { state: string }).state);
    return true;
  });

  async function login(state: string): Promise<void> {
    const answer = controls.answerWechat?.(state) ?? (await askUser(state));
    server.emit('host.wechat/answers', answer);
  }

  /** A code is the person's WeChat name and something that makes it new. */
  async function askUser(state: string): Promise<WechatAnswer> {
    const name = await server.layer.call('window', 'askWechatName').catch(() => null);
    if (typeof name !== 'string' || !name) return { errCode: -2, code: null, state };
    return { errCode: 0, code: `${name}-${randomBytes(8).toString('hex')}`, state };
  }

  return controls;
}
