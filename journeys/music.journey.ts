/*
 * Plays real song files from the phone's storage, and follows them through the player, the queue,
 * search and playlists. storeSongs puts the files in place before the app starts, and importSongs
 * then takes them into the library through the app's own pages. The songs appear some time after
 * that, so each test waits for a title before it goes on. The last test adds files that cannot be
 * played, then cuts the connection and deletes songs, to see when the queue moves on and when it
 * stops.
 */
import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Host } from '../src/host/host';
import { openTab, startJourney } from './harness';

/**
 * Ends with a slash, which both the joining and the cutting of paths below rely on.
 */
const media = fileURLToPath(new URL('../standins/media/', import.meta.url));

/**
 * Copies the folder with its structure: the part up to media/ is cut off each path, so that a file
 * in media/音乐/秦霜 lands in 音乐/秦霜 of the storage. The recursive listing names folders too, and these
 * are filtered out, since only files can be read and written here.
 */
async function storeSongs(phone: Host): Promise<void> {
  const { storage } = await phone.files.folders();
  const entries = await readdir(`${media}音乐`, { recursive: true, withFileTypes: true });
  for (const { name, parentPath } of entries.filter((entry) => entry.isFile())) {
    const path = `${parentPath}/${name}`;
    await phone.files.write(`${storage}/${path.slice(media.length)}`, await readFile(path));
  }
}

/**
 * Returns once the import is asked for, not when it is done; callers have to wait for the songs
 * they need.
 */
async function importSongs(page: Page): Promise<void> {
  await openTab(page, '音乐');
  await page.getByRole('button', { name: '添加音乐' }).click();
  await page
    .locator('[data-route=music_add]')
    .getByRole('button', { name: '本地文件' })
    .first()
    .click();
  const explorer = page.locator('[data-route=LocalFileShowRoute]');
  await explorer.getByRole('checkbox', { name: '音乐' }).click();
  await explorer.getByRole('button', { name: /^导入/ }).click();
}

test('songs of the phone are found, get their tags and play while pages change', async () => {
  const { page, picture } = await startJourney({ prepare: storeSongs });
  await page.locator('[data-route=MainRoute]').waitFor();
  await importSongs(page);
  const main = page.locator('[data-route=MainRoute]');
  // First the song goes by its file name, then by the title from its tags. The exact match below
  // does not fit the file name, so it waits for the tags.
  await main.getByText('01 晚风').waitFor();
  await main.getByText('晚风', { exact: true }).click();

  const song = page.locator('[data-route=music_now_playing]');
  // The pause button stands for playing: it is offered while a song runs, and 播放 takes its place
  // when it stops.
  const isPlaying = song.getByRole('button', { name: '暂停' });
  await isPlaying.waitFor();
  const bar = song.getByRole('slider');
  const progress = () => bar.inputValue().then(Number);
  await expect.poll(progress).toBeGreaterThan(0);
  const { width, height } = (await bar.boundingBox())!;
  await bar.tap({ position: { x: width / 2, y: height / 2 } });
  // The slider goes from 0 to 1 and a tap in its middle gives 0.5, so a value above 0.51 shows
  // that the song plays on from there.
  await expect.poll(progress).toBeGreaterThan(0.51);
  await song.getByText(/kb\/s/).waitFor();
  await picture('now-playing');
  await song.getByRole('button', { name: '播放列表' }).click();
  await page.getByRole('tab', { name: '播放列表' }).waitFor();
  await picture('queue');
  await page.getByText('潮汐').last().click();
  await song.getByRole('heading', { name: '潮汐 - 秦霜' }).waitFor();
  await isPlaying.waitFor();
  await song.getByRole('button', { name: '音乐详情' }).click();
  await page.getByText('Sampling rate').first().waitFor();
  await picture('music-details');
  await page.goBack();
  // The details have to be closed before the next step back, which is meant for the player.
  await expect.poll(() => page.getByText('Sampling rate').count()).toBe(0);
  await page.goBack();
  const mini = page.getByRole('region', { name: '正在播放' });
  await mini.getByText('潮汐').waitFor();
  await picture('mini-player');
  // It goes on while the app shows other things, and until the queue has ended.
  await openTab(page, '影视库');
  await expect.poll(() => mini.count()).toBe(0);
  await openTab(page, '音乐');
  await mini.getByRole('button', { name: '下一首' }).click();
  await page
    .getByRole('button', { name: /^夜航\s*罗嘉木$/ })
    .last()
    .click();
  await song.getByRole('heading', { name: '夜航 - 罗嘉木' }).waitFor();
  await isPlaying.click();
  // Exact, because 播放列表 holds the same word and would match as well.
  await song.getByRole('button', { name: '播放', exact: true }).waitFor();
});

test('a song goes into a new playlist, and is found under its new name', async () => {
  const { page, picture } = await startJourney({ prepare: storeSongs });
  await page.locator('[data-route=MainRoute]').waitFor();
  await importSongs(page);
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  const main = page.locator('[data-route=MainRoute]');
  await main.getByText('晚风', { exact: true }).click();
  await button('暂停').first().waitFor();
  await page.goBack();

  await button('搜索').click();
  const search = page.locator('[data-route=MusicSearchRoute]');
  await search.getByPlaceholder('搜索歌曲、歌手或专辑').fill('秦霜');
  await page.keyboard.press('Enter');
  await search.getByText('搜索结果 · 2首').waitFor();
  await button('更多').first().click();
  await page.getByText('添加至歌单').click();
  await button('新建歌单').click();
  await page.getByPlaceholder('在此处输入新歌单名称').waitFor();
  await page.keyboard.insertText('夜路'); // the field has the cursor
  // With an open keyboard the mini player would lie on the button.
  await page.setViewportSize({ width: 390, height: 400 });
  await button('确认').click();
  // Back to the full height, which the steps after this expect.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.getByText('Created and added').waitFor();

  await button('更多').first().click();
  await page.getByText('手动修正信息').click();
  // The song is already in the playlist when it gets its new name, so finding 海风 there at the end
  // shows that the playlist follows the change.
  await page.getByPlaceholder('请输入歌曲名称').fill('海风');
  await button('保存').click();
  await search.getByText('海风').waitFor();
  await page.goBack();

  await main.getByText('夜路').click();
  const playlist = page.locator('[data-route=music_playlist_detail]');
  await playlist.getByText('海风').waitFor();
  await picture('playlist');
});

test('songs that cannot be played are skipped with a word, and the queue goes on', async () => {
  const { page, host, picture } = await startJourney({
    async prepare(phone) {
      await storeSongs(phone);
      const { storage } = await phone.files.folders();
      // The names 01b, 01c and 01d put the files between 晚风, which is 01, and 潮汐, so the queue
      // meets all three in a row.
      const store = (name: string, content: Uint8Array) =>
        phone.files.write(`${storage}/音乐/秦霜/海边来信/${name}`, content);
      // Bytes that make no sound file, and below it a file with no bytes at all.
      await store('01b 坏了.mp3', Buffer.alloc(50_000, 7));
      await store('01c 空的.mp3', new Uint8Array());
      // Browsers do not play this kind.
      const windowsMedia = Buffer.from('3026b2758e66cf11a6d900aa0062ce6c', 'hex');
      await store('01d 旧歌.wma', Buffer.concat([windowsMedia, Buffer.alloc(50_000)]));
    },
  });
  const main = page.locator('[data-route=MainRoute]');
  await main.waitFor();
  await importSongs(page);
  await main.getByText('晚风', { exact: true }).click();
  const song = page.locator('[data-route=music_now_playing]');
  const isPlaying = song.getByRole('button', { name: '暂停' });
  await isPlaying.waitFor();
  // Near its end: the queue comes to the others by itself.
  const progress = song.getByRole('slider');
  const { width } = (await progress.boundingBox())!;
  // At 96 percent of the bar only a short rest is left to play, so the test need not sit through
  // the song.
  await progress.click({ position: { x: width * 0.96, y: 22 } });
  await page.getByText('“01b 坏了”无法播放：文件已损坏或格式不支持').waitFor();
  await picture('song-skipped');
  await song.getByRole('heading', { name: '潮汐 - 秦霜' }).waitFor();
  // The first broken song is named; after the third, one message gives the number of them all.
  await page.getByText('已跳过 3 首无法播放的歌曲').waitFor();
  await isPlaying.waitFor();

  // A cut connection is no reason to leave the song.
  const isOfSong = (url: URL) => decodeURIComponent(url.pathname).includes('夜航');
  await page.route(isOfSong, (route) => route.abort());
  await song.getByRole('button', { name: '下一首' }).click();
  await page.getByText('“夜航”无法播放：读取中断，请检查网络').waitFor();
  await page.unroute(isOfSong);
  // The same song starts after the connection is back: the queue had stayed where it was.
  await song.getByRole('button', { name: '播放', exact: true }).click();
  await song.getByRole('heading', { name: '夜航 - 罗嘉木' }).waitFor();
  await isPlaying.waitFor();

  // The files go but the queue still lists them, so the next song is missing only when it is to be
  // played. With nothing playable after it, the player stops and offers 播放.
  await rm(join(host.server.storageFolder, '音乐/罗嘉木'), { recursive: true });
  await song.getByRole('button', { name: '下一首' }).click();
  await page.getByText('“路灯下”无法播放：文件不存在').waitFor();
  await song.getByRole('button', { name: '播放', exact: true }).waitFor();
  await picture('no-song-left');
});
