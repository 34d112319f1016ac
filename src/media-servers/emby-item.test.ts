/*
 * Checks how item readers treat answers whose fields have unexpected types. Single values are
 * converted or become null, while a wrong list inside an item is an error. The reader of a whole
 * page is milder and drops what it cannot use.
 */
import { expect, test, vi } from 'vitest';
import { EmbyItem, EmbyResponse } from './emby-item';

test('scalars of the wrong kind are read as what they mean', () => {
  const item = EmbyItem({
    ...{
      Id: 60911,
      ProductionYear: '2019',
      RunTimeTicks: 12.9,
      IndexNumber: 'abc',
      IsFolder: 'TRUE',
    },
    ...{ IsMovie: 0, IsLive: 'yes', PremiereDate: '2019-05-01T00:00:00.0000000Z', EndDate: 5 },
    UserData: { PlaybackPositionTicks: '18000000000', Played: '1' },
  });
  expect(item).toMatchObject({
    ...{ Id: '60911', ProductionYear: 2019, RunTimeTicks: 12, IndexNumber: null, IsFolder: true },
    ...{
      IsMovie: false,
      IsLive: null,
      PremiereDate: '2019-05-01T00:00:00.0000000Z',
      EndDate: null,
    },
    UserData: { PlaybackPositionTicks: 18_000_000_000, Played: true },
  });
  const written = EmbyItem.write(item);
  expect(written).toMatchObject({ Id: '60911', Genres: null });
  // What is written must read back as the same item, nulls included.
  expect(EmbyItem(written)).toEqual(item);
});

test('lists are lists', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(() => EmbyResponse({ Items: [{ Genres: 'Drama' }] })).toThrow('Genres');
  // The 7 is dropped and its neighbours stay.
  expect(EmbyResponse({ Items: [{ Id: 1 }, 7, { Id: 2 }] }).Items).toHaveLength(2);
  expect(EmbyResponse({ Items: {} })).toEqual({ Items: [], TotalRecordCount: 0 });
  // One warning for the 7, one for the object given as Items.
  expect(warn).toHaveBeenCalledTimes(2);
  warn.mockRestore();
});
