/*
 * Checks which films the carousel gets in each mode. Nine films whose id is also their creation
 * time stand for the library, so a higher id is newer, and results are compared as lists of ids.
 */
import { expect, test } from 'vitest';
import { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { selectFirst5Media } from './carousel-choice';

const films = Array.from({ length: 9 }, (_, id) =>
  ScraperMediaEntity.create({
    ...{ path: `${id}`, mediaType: 'movie', mediaId: id, createdAt: id, backdropSrc: '/slide.jpg' },
  }),
);
const history = (id: number, watchedAt: number) => ({
  history: ScraperMediaHistoryEntity.create({ mediaPath: `${id}`, watchedAt }),
  media: films[id]!,
});
const find = ({ mediaId }: ScraperMediaEntity) => films[mediaId!] ?? null;
const sources = {
  find,
  // Given with the older one first, so the expected 4 before 2 shows that the choice sorts by
  // `watchedAt` itself.
  getScraperMediaHistoryWithMedia: async () => [history(2, 10), history(4, 20)],
  // Two more than the carousel has room for; the first five are expected in this order.
  getFavoriteMedia: async () => [7, 0, 5, 3, 1, 8, 2].map((id) => films[id]!),
};
const choose = async (mode: string, candidates = films, shown = [] as ScraperMediaEntity[]) =>
  (await selectFirst5Media(mode, candidates, shown, sources)).map((media) => media.mediaId);

test('each mode chooses its titles', async () => {
  expect(await choose('最近新增')).toEqual([8, 7, 6, 5, 4]);
  expect(await choose('最近播放')).toEqual([4, 2, 8, 7, 6]);
  expect(await choose('我的收藏')).toEqual([7, 0, 5, 3, 1]);
  expect(await choose('智能推荐', films.slice(0, 5))).toEqual([0, 1, 2, 3, 4]);
  expect(await choose('我的收藏', [])).toEqual([]);
});

test('a random choice has five different titles and keeps those on show', async () => {
  expect(new Set(await choose('anything else')).size).toBe(5);
  // Id 99 is not found in the library, so this slide drops out. The copy of film 6 is replaced by
  // the library's own row.
  const gone = { ...films[3]!, mediaId: 99 };
  const kept = await choose('智能推荐', films, [gone, { ...films[6]! }, films[1]!]);
  expect(kept.slice(0, 2)).toEqual([6, 1]);
  expect(new Set(kept).size).toBe(5);
});
