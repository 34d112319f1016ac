/*
 * Two journeys run against storage that stops cooperating. In the first, faults are set on the
 * drive's API while a film is tapped: a refused request must lead to a message, an unanswered one
 * must let the user go back, and playback must start once the faults are cleared. In the second, a
 * delaying TCP relay stands between the app and an SMB server; it is cut during a scan and later
 * reopened on the same port.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { StandinControl } from '../standins/frame/control';
import { startSmbServer } from '../standins/shares/share-servers';
import { startJourney } from './harness';

test('a busy drive says so within seconds, a silent one can be left, and then its film plays', async () => {
  const { page, settings, picture } = await startJourney();
  await page.getByRole('button', { name: '添加资源' }).click();
  await page.getByRole('button', { name: '123网盘' }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();
  const drive = page.locator('[data-route=Pan123ShowRoute]');
  await drive.getByText('电影').click();
  await drive.getByText('远星：启程 (2019)').click();
  const film = drive.getByText('远星：启程 (2019) 720p.webm');
  await film.waitFor();

  const api = new StandinControl(settings.pan123ApiAddress!);
  const detail = '/api/v1/file/detail';
  // The film is already on screen and the fault names just the detail path, so it is the tap on
  // the film that meets the refusal and not the listing of the folder.
  await api.setFault({ path: detail, body: { code: 429, message: '操作频繁', data: null } });
  const tapped = Date.now();
  await film.click();
  await page.getByText('播放失败: 123网盘请求过于频繁').waitFor();
  // It used to take a minute.
  expect(Date.now() - tapped).toBeLessThan(30_000);
  await picture('busy-drive');

  // The old fault is removed first so that the 429 answer cannot stand in for the silence wanted
  // here.
  await api.clearFaults();
  await api.setFault({ path: detail, noAnswer: true });
  await film.click();
  const box = page.getByRole('dialog').getByRole('progressbar');
  await box.waitFor();
  await picture('silent-drive');
  await page.goBack();
  await box.waitFor({ state: 'detached' });
  // The fault is lifted after the box has gone, which shows that the back key closed it and not a
  // late answer.
  await api.clearFaults();
  await film.click();
  const video = page.locator('[data-player] video');
  const position = () => video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime);
  await expect.poll(position).toBeGreaterThan(0.3);
});

/** The way to a server on which everything takes its time, and which can be cut. */
async function startSlowWay(target: number, wanted = 0) {
  // Holds both ends of each connection for the cut. Closed sockets stay in the set, which does no
  // harm, as destroying one twice has no effect.
  const open = new Set<Socket>();
  const pass = (from: Socket, to: Socket) => {
    open.add(from);
    // Without an error listener a reset connection would throw in the test process. A close
    // follows the error, and that takes the other end down too.
    from.on('error', () => {}).on('close', () => to.destroy());
    // The equal delay keeps the chunks in their order and adds about 40 ms to a request and its
    // answer. The other end may close within those 20 ms, hence the check before writing.
    from.on('data', (data) => setTimeout(() => to.writable && to.write(data), 20));
  };
  const server = createServer((client) => {
    const onward = connect(target, '127.0.0.1');
    pass(client, onward);
    pass(onward, client);
  });
  await new Promise<void>((resolve) => server.listen(wanted, '127.0.0.1', resolve));
  const cut = () => {
    // Closing the server just stops new connections; the open ones last until they are destroyed.
    // This can run twice, once by the test and once at its end.
    server.close();
    for (const socket of open) socket.destroy();
  };
  onTestFinished(cut);
  return { port: (server.address() as { port: number }).port, cut };
}

test('a share goes away while it is scanned: the user hears of it, and a refresh finds the rest', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'films-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  for (let number = 1; number <= 40; number++) {
    const place = join(folder, '电影', `第${number}部`);
    mkdirSync(place, { recursive: true });
    writeFileSync(join(place, `无名影片${number}.mkv`), '');
  }
  const login = { username: 'films', password: 'films' };
  const server = await startSmbServer({ folder, share: 'nas', ...login });
  onTestFinished(server.close);
  const way = await startSlowWay(Number(server.address.split(':')[1]));

  const { page, picture } = await startJourney();
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: 'SMB' }).click();
  const form = page.locator('[data-route=AddSmbRoute]');
  await form.getByLabel('地址').fill(`127.0.0.1:${way.port}`);
  await form.getByLabel('用户名').fill(login.username);
  await form.getByLabel('密码', { exact: true }).fill(login.password);
  await form.getByText('点击选择共享路径').click();
  await page.getByRole('button', { name: 'nas' }).click();
  const explorer = page.locator('[data-route=SambaShowRoute]');
  await explorer.getByRole('checkbox', { name: '电影' }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
  // Forty folders, and the films in the first of them.
  await page.getByText(/已扫描 4[2-9] 个/).waitFor();
  // The count stands between 42 and 49: with forty folders in it, at most nine films are found and
  // at least 31 are still missing.
  way.cut();
  await page.getByText('SMB网络存储不再回答，刷新时会继续整理').waitFor();
  await picture('share-away');

  // The saved connection holds the address typed into the form, so the new relay has to listen on
  // the very same port.
  await startSlowWay(Number(server.address.split(':')[1]), way.port);
  await page.getByRole('button', { name: '重新整理' }).click();
  await page.getByText(/已整理 40 部/).waitFor();
  await picture('share-back');
});
