/*
 * Takes a film through the places where a title can be found: the history, the search by initials,
 * the correction of its title, and a new collection. `storeFilms` writes two films straight into
 * the database before the app opens. The one test is a chain: the film found as 长夜列车 is corrected
 * to 大雄兔, and the later steps look for it under the new name.
 */
import { test } from 'vitest';
import { ScraperMediaFavoriteEntity } from '../src/database/favourites/scraper-media-favorite-entity';
import { ScraperMediaHistoryEntity } from '../src/database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';

/**
 * The path follows from the title, and the history and the favourite below refer to a film by
 * exactly this path.
 */
const film = (title: string, mediaId: number) =>
  ScraperMediaEntity.create({
    path: `local://${title}.mkv`,
    scraperType: 'local',
    mediaType: 'movie',
    title,
    mediaId,
    // The home tab's header lies over a picture.
    backdropSrc: 'http://127.0.0.1:9/none.jpg',
    createdAt: 1,
  });

/** Two films: one was half seen, the other is a favourite. */
async function storeFilms(phone: Host): Promise<void> {
  const { repository } = repositoryOver(await openAppDatabase(phone));
  await repository.saveScraperMediaEntityList([film('长夜列车', 1), film('远山来信', 2)]);
  await repository.insertFavorite(
    ScraperMediaFavoriteEntity.create({ mediaPath: 'local://远山来信.mkv', createdAt: 1 }),
  );
  // 30,000 of 60,000 watched is the 50% that the history page shows.
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({
      mediaPath: 'local://长夜列车.mkv',
      mediaId: 1,
      watchedAt: Date.now(),
      watchDuration: 30_000,
      totalDuration: 60_000,
    }),
  );
}

test('a title is found by its initials, collected, corrected, and still known as played', async () => {
  const { page, picture } = await startJourney({ prepare: storeFilms });
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  // Pages further down stay in the document, so a text is looked for within its route.
  const on = (route: string) => page.locator(`[data-route=${route}]`);

  // The collections have a button that begins with 全部 too, hence the search within the section
  // that bears this heading.
  const all = on('MainRoute').locator('section', {
    has: page.getByRole('heading', { name: '全部历史' }),
  });
  await all.getByRole('button', { name: /^全部/ }).click();
  const history = on('HistoryRoute');
  await history.getByText('已看50%').waitFor();
  await picture('history');
  await page.goBack();

  await button('搜索').first().click();
  // The first letters of chang ye lie che, the title in pinyin.
  await page.getByPlaceholder('请输入搜索内容').fill('cylc');
  await page.keyboard.press('Enter');
  await on('SearchRoute').getByText('长夜列车').click();
  await button('更多').click();
  await page.getByText('修正视频信息').click();
  await page.getByPlaceholder('请输入影片名称').fill('大雄兔');
  await on('EditMediaRoute').getByRole('button', { name: '搜索' }).click();
  await on('SearchResultRoute').getByText('大雄兔', { exact: true }).first().click();
  // The place where the film was left outlives the change of title.
  await on('MediaDetailRoute').getByText('已观看至').waitFor();
  await page.goBack();
  // Nothing is called so any more.
  await on('SearchRoute').getByText('没有找到').first().waitFor();
  await page.getByPlaceholder('请输入搜索内容').click();
  await page.goBack();

  // A section is drawn when it comes into sight.
  const collections = on('MainRoute').locator('section', { hasText: '合集' });
  await collections.scrollIntoViewIfNeeded();
  await collections.getByRole('button', { name: /^全部/ }).click();
  await button('添加合集').click();
  await page.getByPlaceholder('在此处输入新合集名称').fill('周末');
  await button('确认').click();
  // The new collection is still empty, so its button is known by the count 0.
  await button(/全部 0/).click();
  const collection = on('UserCollectionDetailRoute');
  await collection.getByRole('button', { name: '搜索' }).click();
  // A part of the title is enough to find it.
  await page.getByPlaceholder('请输入搜索内容').fill('大雄');
  await page.keyboard.press('Enter');
  await on('SearchRoute').getByText('大雄兔').click();
  await button('添加到合集').click();
  await collection.getByText('大雄兔').waitFor();
  await picture('collection');
});
