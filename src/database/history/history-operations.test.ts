/*
 * Runs the repository's video and music history against a fresh in-memory database for each test.
 * Library files are saved first and plays second, because a play of an unknown file is refused.
 * Each test then compares the rows read back and, where it matters, the change events and the
 * calls that the recording mirror noted. Both of those are arrays that grow during a test, so
 * earlier entries count unless they are emptied.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { ScraperMediaEntity } from '../library/scraper-media-entity';
import { ScraperMusicEntity } from '../music/scraper-music-entity';
import { openMemoryDatabase } from '../testing/open-memory-database';
import { recordingMirror } from '../testing/recording-mirror';
import type { HistoryWithMedia } from './history-operations';
import { ScraperMediaHistoryEntity } from './scraper-media-history-entity';
import { ScraperMusicHistoryEntity } from './scraper-music-history-entity';

/**
 * Shares its id with the film below, so a lookup or grouping that ignored `mediaType` would mix
 * the two up.
 */
const series = { mediaId: 1399, mediaType: 'tv' };
const film = { mediaId: 1399, mediaType: 'movie' };

async function open() {
  const { mirror, calls } = recordingMirror();
  const { repository, events } = await openMemoryDatabase({ mirror });
  return { repository, events, calls };
}
type Repository = Awaited<ReturnType<typeof open>>['repository'];

const played = (mediaPath: string, watchedAt: number, more = {}) =>
  ScraperMediaHistoryEntity.create({ mediaPath, watchedAt, ...more });
const heard = (mediaPath: string, watchedAt: number) =>
  ScraperMusicHistoryEntity.create({ mediaPath, watchedAt });
const paths = (entries: HistoryWithMedia[]) => entries.map((entry) => entry.history.mediaPath);

// Only source 115 gets an account id here; the music test relies on the lack of one for aliyun.
beforeEach(() => setHost(new MemoryHost({ preferences: { '115_appUserId': 'u115' } })));

describe('video history', () => {
  // The order matters: `playAll` uses each position as `watchedAt`, so e1 is played at 0 and
  // loose2 at 4.
  const files = {
    e1: series,
    e2: series,
    film,
    loose1: {},
    loose2: {},
  };
  async function playAll(repository: Repository) {
    const entries = Object.entries(files);
    await repository.saveScraperMediaEntityList(
      entries.map(([path, title]) => ScraperMediaEntity.create({ path, ...title })),
    );
    // One save after another, so that row ids follow the order too: e2 gets 2 and film gets 3,
    // which later expectations name.
    for (const [index, [path, title]] of entries.entries()) {
      await repository.saveScraperMediaHistory(
        played(path, index, { mediaId: 'mediaId' in title ? title.mediaId : null }),
      );
    }
  }

  it('lists each title once, by the file played last, and files without a match one by one', async () => {
    const { repository } = await open();
    await playAll(repository);
    const all = await repository.getScraperMediaHistoryWithMedia();
    // By time the files are loose2 (4), loose1 (3), film (2), e2 (1) and e1 (0); e1 drops out
    // because e2 is the later play of the same series.
    expect(paths(all)).toEqual(['loose2', 'loose1', 'film', 'e2']);
    expect(all[2]).toEqual({
      history: played('film', 2, { id: 3, mediaId: 1399 }),
      media: ScraperMediaEntity.create({ path: 'film', ...film }),
    });
    expect(paths(await repository.getRecentScraperMediaHistoryWithMedia(3))).toHaveLength(3);

    // Removing the library file takes its history along, so e1 now stands for the series, and
    // comes last with its time of 0.
    await repository.deleteScraperMediaByPath('e2');
    expect(paths(await repository.getScraperMediaHistoryWithMedia()).at(-1)).toBe('e1');
    for (const [mediaType, path] of [
      ['movie', 'film'],
      ['tv', 'e1'],
    ]) {
      const latest = await repository.getScraperMediaHistoryWithMediaId(1399, mediaType!);
      expect(latest?.history.mediaPath).toBe(path);
    }
    expect(await repository.getScraperMediaHistoryWithPath('e2')).toBeNull();
  });

  it('keeps one position per file and says what changed', async () => {
    const { repository, events, calls } = await open();
    await playAll(repository);
    // Empties the array in place, since the database goes on adding to this same one.
    events.length = 0;
    await repository.saveScraperMediaHistory(played('film', 9, { watchDuration: 70 }));
    await expect(repository.saveScraperMediaHistory(played('unknown', 9))).rejects.toThrow();
    expect(await repository.getScraperMediaHistoryWithPath('film')).toMatchObject({
      history: { watchedAt: 9, watchDuration: 70 },
    });
    await repository.deleteScraperMediaHistory('film');
    await repository.clearAllScraperMediaHistory(false);
    expect(await repository.getScraperMediaHistoryWithMedia()).toEqual([]);
    await repository.clearAllScraperMediaHistory(true);
    // Four events for five calls: the refused save adds none, while clearing an already empty
    // history still does. The mirror hears of the single deletion and of the clearing with `true`,
    // not of the one with `false`.
    expect(events).toMatchObject([{ type: 1 }, { type: 2 }, { type: 3 }, { type: 3 }]);
    expect(calls).toEqual(['deleteMediaHistory film', 'deleteMediaHistory null']);
  });

  it('takes over the server’s list, but neither unknown files nor older positions', async () => {
    const { repository, events } = await open();
    await playAll(repository);
    // The file stays in the library without a history row, so the list below can add one.
    await repository.deleteScraperMediaHistory('loose1', false);
    events.length = 0;
    await repository.saveScraperMediaHistoryList([]);
    expect(events).toEqual([]);
    // One case each: a file outside the library, a path given twice, a position older than the one
    // here (1 against 2), and a newer one (80 against 1).
    await repository.saveScraperMediaHistoryList([
      played('elsewhere', 50),
      played('loose1', 60, { episode: 1 }),
      played('loose1', 70, { episode: 2 }),
      played('film', 1, { watchDuration: 10 }),
      played('e2', 80, { watchDuration: 20, deviceInfo: 'phone' }),
    ]);
    expect(events).toMatchObject([{ type: 1 }]);
    const rows = new Map(
      (await repository.getScraperMediaHistoryWithMedia()).map(({ history }) => [
        history.mediaPath,
        history,
      ]),
    );
    // The first entry for a path counts, even though the second is later.
    expect(rows.get('loose1')).toMatchObject({ watchedAt: 60, episode: 1 });
    expect(rows.get('film')).toMatchObject({ watchedAt: 2, watchDuration: null });
    // The library knows which title the file has.
    expect(rows.get('e2')).toEqual(
      played('e2', 80, { id: 2, watchDuration: 20, deviceInfo: 'phone', mediaId: 1399 }),
    );
    expect(rows.has('elsewhere')).toBe(false);
  });
});

describe('music history', () => {
  async function openWithTracks() {
    const opened = await open();
    await opened.repository.insertScraperMusicList([
      ScraperMusicEntity.create({ path: 'nas', scraperType: 'samba', connectionId: 'c1' }),
      ScraperMusicEntity.create({ path: 'drive', scraperType: '115', connectionId: 'other' }),
      ScraperMusicEntity.create({ path: 'no account', scraperType: 'aliyun', connectionId: 'x' }),
      ScraperMusicEntity.create({ path: 'phone', scraperType: 'local' }),
    ]);
    return opened;
  }

  it('reports a play under the account of its source, and keeps it in any case', async () => {
    const { repository, calls } = await openWithTracks();
    // The path nas comes twice, at 0 and 4: that makes two reports but one row, which moves to the
    // top.
    for (const [index, path] of ['nas', 'drive', 'no account', 'phone', 'nas'].entries()) {
      await repository.saveMusicHistory(heard(path, index));
    }
    // Polls because a report may arrive after its save has finished. The samba track goes under
    // its connection's id, the 115 track under the id from the preferences instead of its own
    // "other".
    await expect
      .poll(() => calls)
      .toEqual([
        'saveOrUpdateMusicHistory {"mediaPath":"nas","musicId":null,"type":"samba","appUserId":"c1"}',
        'saveOrUpdateMusicHistory {"mediaPath":"drive","musicId":null,"type":"115","appUserId":"u115"}',
        'saveOrUpdateMusicHistory {"mediaPath":"nas","musicId":null,"type":"samba","appUserId":"c1"}',
      ]);
    const tracks = await repository.getHistoryMusic();
    expect(tracks.map((track) => track.path)).toEqual(['nas', 'phone', 'no account', 'drive']);
  });

  it('replaces the server’s list as a whole and keeps plays of files on the phone', async () => {
    const { repository, calls } = await openWithTracks();
    await repository.saveMusicHistoryList([heard('nas', 1), heard('phone', 2), heard('gone', 3)]);
    await repository.replaceSyncedMusicHistory([
      heard('drive', 5),
      heard('drive', 4),
      heard('gone', 3),
    ]);
    // The server's list lacks nas, so that play goes; phone stays as a local file, and gone has no
    // library file to belong to.
    const rows = await repository.getAllMusicHistory();
    expect(rows.map((row) => [row.mediaPath, row.watchedAt])).toEqual([
      ['drive', 5],
      ['phone', 2],
    ]);
    await repository.clearAllMusicHistory(true);
    expect(await repository.getAllMusicHistory()).toEqual([]);
    // Neither list was sent back to the server, only the clearing.
    expect(calls).toEqual(['deleteMusicHistory null']);
  });
});
