import { notImplemented } from '../../src/host/call-link';
import type { SocketChannels } from '../../src/host/socket-channels';
import { above, element } from './element';

const cover: Partial<CSSStyleDeclaration> = {
  position: 'fixed',
  inset: '0',
  zIndex: above,
  display: 'grid',
  placeItems: 'center',
  font: '16px sans-serif',
};

/** Leaving the app, opening other pages, and the dialogs that stand for other apps. */
export function answerWindow(channels: SocketChannels): void {
  channels.methodChannel('window').setHandler((method, args) => {
    if (method === 'exit') return showEnd();
    if (method === 'restart') return restart();
    if (method === 'share') return share((args as { text: string }).text);
    if (method === 'askWechatName') return askWechatName();
    if (method === 'askForApp') return askForApp();
    if (method === 'setWide') return turnPage((args as { wide: boolean }).wide);
    if (method !== 'open') throw notImplemented(method);
    window.open((args as { url: string }).url, '_blank', 'noopener');
    return null;
  });
}

/** Nobody turns a computer's screen, so the page is turned in a window that stands upright. */
function turnPage(wide: boolean): null {
  const isUpright = innerHeight > innerWidth;
  Object.assign(document.body.style, wide && isUpright ? turned : asUsual);
  return null;
}
const turned = {
  position: 'fixed',
  top: '0',
  left: '100vw',
  width: '100vh',
  height: '100vw',
  transform: 'rotate(90deg)',
  transformOrigin: 'top left',
};
const asUsual = Object.fromEntries(Object.keys(turned).map((name) => [name, '']));

function showEnd(): void {
  const text = element('p', {}, '应用已退出，可以关闭此窗口');
  const again = element('button', { padding: '8px 24px' }, '重新打开');
  again.onclick = () => location.reload();
  const middle = element('div', { textAlign: 'center' }, text, again);
  document.body.append(element('div', { ...cover, background: '#fff', color: '#343434' }, middle));
}

/** Whoever asked for it gets his answer first. */
function restart(): null {
  setTimeout(() => location.reload());
  return null;
}

/** A phone offers the apps that take a text; here it can be copied. */
async function share(text: string): Promise<null> {
  const content = element('span', { whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }, text);
  const isTaken = await ask('分享（模拟）', content, { yes: '复制', no: '取消' });
  if (isTaken) await navigator.clipboard.writeText(text);
  return null;
}

/** The name of the WeChat account that logs in, or null when the user refuses. */
async function askWechatName(): Promise<string | null> {
  const name = element('input', { width: '100%', boxSizing: 'border-box', padding: '8px' });
  name.value = 'xiaomei';
  name.setAttribute('aria-label', '微信账号');
  const isAllowed = await ask('微信登录（模拟）', name, { yes: '允许', no: '拒绝' });
  return (isAllowed && name.value.trim()) || null;
}

/** Whether the phone has the app of a drive, which would then open. */
function askForApp(): Promise<boolean> {
  const text = element('span', {}, '这部手机上有网盘的应用吗？');
  return ask('打开其他应用（模拟）', text, { yes: '打开', no: '未安装' });
}

function ask(
  title: string,
  content: HTMLElement,
  answers: { yes: string; no: string },
): Promise<boolean> {
  return new Promise((resolve) => {
    const yes = element('button', { padding: '8px 24px' }, answers.yes);
    const no = element('button', { padding: '8px 24px' }, answers.no);
    const card = element(
      'form',
      { background: '#fff', borderRadius: '12px', padding: '20px', display: 'grid', gap: '12px' },
      element('b', {}, title),
      content,
      element('div', { display: 'flex', gap: '12px' }, no, yes),
    );
    const dialog = element('div', { ...cover, background: '#0008', color: '#343434' }, card);
    no.type = 'button';
    const close = (answer: boolean) => {
      dialog.remove();
      resolve(answer);
    };
    no.onclick = () => close(false);
    card.onsubmit = (event) => {
      event.preventDefault();
      close(true);
    };
    document.body.append(dialog);
  });
}
