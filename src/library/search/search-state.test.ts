/*
 * Runs SearchState against a real LibraryStore whose loader returns rows that the test holds. The
 * first test swaps those rows and reloads, to see the results change without a new search; the
 * second fills the picker in add mode and looks at the toast and the mocked `add`.
 */
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { AppEventBus } from '../../app/events';
import { Scope } from '../../base/scope';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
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
  // Typed but not searched, so the refresh below must still use 雪; a search for 海 would also find
  // one title.
  state.type('海');
  rows = rows.slice(1);
  await library.load(true);
  // The repeated search starts in a reaction, which hands out no promise to await.
  await when(() => state.found.length === 1);
  expect([found(), state.query]).toEqual([['雪原'], '雪']);
});

test('the favourites are no collection that the backend could add to', async () => {
  const library = new LibraryStore(async () => [], new AppEventBus(), new Scope());
  const collections = { load: async () => {}, add: vi.fn() };
  // An id that is not null leaves `choice` null, so the picker takes its target from these args.
  const args = { isAddMode: true, collectionId: -1 };
  const { picker } = new SearchState(
    { library, collections } as never,
    args,
    new Scope(),
    () => {},
  );
  picker!.toggle(film('海'));
  await picker!.add();
  expect([dialogHost.toast?.text, collections.add.mock.calls]).toEqual(['请选择合集', []]);
});
