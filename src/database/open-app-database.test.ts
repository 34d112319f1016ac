import { expect, test } from 'vitest';
import { ScraperMediaEntity } from './entities/scraper-media-entity';
import { openMemoryDatabase } from './testing/open-memory-database';

test('x', async () => {
  const { repository, database } = await openMemoryDatabase();
  await repository.saveScraperMediaEntityList([
    ScraperMediaEntity.create({
      path: '115://a',
      video: true,
      popularity: 7,
      mediaId: 3,
      title: "O'k",
    }),
  ]);
  expect(await repository.getScraperMediaByPath('115://a')).toMatchObject({
    video: true,
    mediaId: 3,
    adult: null,
  });
  console.log(
    await database.connection.query('select count(*), type from sqlite_master group by type'),
  );
});
