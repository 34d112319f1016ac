/*
 * Runs the mirror against a recording test host and compares the method, address and body of what
 * it sent.
 */
import { expect, it } from 'vitest';
import { connectTestHost } from '../base/http/http-fixture';
import { createBackend } from './backend';
import { MemoryTokens, testSettings } from './backend-fixture';
import { createDatabaseMirror } from './database-mirror';

it('tells the server which entries to delete: one by its path, all without one', async () => {
  const { requests } = connectTestHost(() => ({ body: {} }), { settings: testSettings });
  const mirror = createDatabaseMirror(createBackend(new MemoryTokens()).mediaApi);
  // Null asks for everything, so both calls carry `deleteFlag` 2. The video call sends an empty
  // `mediaPath`, while the music call leaves the parameter out, because its query declares it as
  // `mediaPath?`.
  await mirror.deleteMediaHistory(null);
  await mirror.deleteMusicHistory(null);
  await mirror.deleteMusicFavorite('a/b');
  await mirror.saveOrUpdateMusicFavorite('a/b', 'samba', '7');
  const track = { mediaPath: 'a', musicId: 5, type: 'nfs', appUserId: '7' };
  await mirror.saveOrUpdateMusicHistory(track);
  const path = 'https://media.test/mediaplay/media/';
  expect(requests.map(({ method, url }) => `${method} ${url.replace(path, '')}`)).toEqual([
    'DELETE deleteMediaHistory?mediaPath=&deleteFlag=2',
    'DELETE deleteMusicHistory?deleteFlag=2',
    'DELETE deleteMusicFavorite?mediaPath=a%2Fb&deleteFlag=1',
    'POST saveOrUpdateMusicFavorite?mediaPath=a%2Fb&scraperType=samba&appUserId=7',
    'POST saveOrUpdateMusicHistory',
  ]);
  // The track gives four fields, yet the body holds all eight in the record's order, with null for
  // the other four.
  expect(requests.at(-1)!.text).toBe(
    '{"id":null,"mediaPath":"a","musicId":5,"type":"nfs","appUserId":"7","userId":null,' +
      '"createTime":null,"updateTime":null}',
  );
});
