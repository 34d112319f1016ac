import { when } from 'mobx';
import { expect, test } from 'vitest';
import { AppEventBus } from '../../app/events';
import { Scope } from '../../base/scope';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { LibraryStore } from '../library-store';
import { SearchState } from './search-state';

const film = (title: string) =>
  ScraperMediaEntity.create({ path: `local://${title}`, title, mediaType: 'movie' });

test('what was found follows the library, whatever is being typed', async () => {
  let rows = [film('雪线'), film('雪原'), film('海')];
  const library = new LibraryStore(async () => rows, new AppEventBus(), new Scope());
  await library.load();
  const args = { isAddMode: false, collectionId: null };
  const services = { library, collections: {} as never };
  const state = new SearchState(services, args, new Scope(), () => {});
  const found = () => state.found.map(({ media }) => media.title);
  state.type('雪');
  await state.search();
  expect(found()).toEqual(['雪原', '雪线']);
  state.type('海');
  rows = rows.slice(1);
  await library.load(true);
  await when(() => state.found.length === 1);
  expect([found(), state.query]).toEqual([['雪原'], '雪']);
});
