/*
 * Builds a library of invented films, episodes, songs, history and favourites, and writes it to a
 * database. Building is free of database calls: madeUpLibrary returns plain rows, and storeLibrary
 * saves them after the connections that the shares need. Names, sources and ids are worked out
 * from a running index, the remaining choices from seeded random numbers, so a size gives the same
 * rows again as long as the same `now` is passed. History and favourites are picked from the
 * finished rows and point to them by path.
 */
import { searchRecord } from '../../../standins/backend/titles/records';
import { pick, randomOf, type Title } from '../../../standins/backend/titles/title';
import { Titles } from '../../../standins/backend/titles/titles';
import { Store } from '../../../standins/frame/store';
import type { AppDatabase } from '../app-database';
import { nfsConnectionTable } from '../connections/nfs-connection-entity';
import { smbConnectionTable } from '../connections/smb-connection-entity';
import { webDavConnectionTable } from '../connections/web-dav-connection';
import {
  ScraperMediaFavoriteEntity,
  scraperMediaFavoriteTable,
} from '../favourites/scraper-media-favorite-entity';
import {
  ScraperMusicFavoriteEntity,
  scraperMusicFavoriteTable,
} from '../favourites/scraper-music-favorite-entity';
import type { Statement } from '../file/table';
import {
  ScraperMediaHistoryEntity,
  scraperMediaHistoryTable,
} from '../history/scraper-media-history-entity';
import {
  ScraperMusicHistoryEntity,
  scraperMusicHistoryTable,
} from '../history/scraper-music-history-entity';
import {
  convertToScraperMediaEntity,
  type ScrapedMetadata,
} from '../library/convert-to-scraper-media-entity';
import { onePerTitle } from '../library/one-per-title';
import type { ScraperMediaEntity } from '../library/scraper-media-entity';
import { scraperMediaTable } from '../library/scraper-media-entity';
import { ScraperMusicEntity, scraperMusicTable } from '../music/scraper-music-entity';

/**
 * The counts are of files, not titles: a series uses up one video for each episode.
 */
export interface LibrarySize {
  videos: number;
  songs: number;
  /** Played files and favourites of each kind; a tenth of the titles when not given. */
  played?: number;
  favorites?: number;
}

interface MadeUpLibrary {
  media: ScraperMediaEntity[];
  mediaHistory: ScraperMediaHistoryEntity[];
  mediaFavorites: ScraperMediaFavoriteEntity[];
  music: ScraperMusicEntity[];
  musicHistory: ScraperMusicHistoryEntity[];
  musicFavorites: ScraperMusicFavoriteEntity[];
}

/**
 * In milliseconds, like Date.now(), from which the times below are counted back.
 */
const MINUTE = 60_000;
const PLACES =
  '雾港 长夜 北纬 星河 旧城 白塔 雪线 深海 南风 远山 荒原 灯塔 玻璃 纸鸢 月台 群岛'.split(' ');
const THINGS =
  '来信 列车 守望者 地图 回声 剧场 证词 邮差 旅馆 花园 船长 钟声 练习曲 档案 约定 侦探'.split(' ');
/**
 * The text starts with a comma, so the first of the 16 entries is empty and the first 256 titles
 * carry no sequel name.
 */
const SEQUELS =
  ',·归途,·前夜,·余波,·重逢,·终章,·暗流,·黎明,·倒影,·旧事,·远行,·谜底,·初雪,·回响,·边界,·盛夏'.split(
    ',',
  );
const SINGERS = '林予安 沈北辰 苏望舒 云川乐队 顾南乔 白若水 江听雨 程星野 夜航船 温怀瑾'.split(
  ' ',
);

/** Drives tell files apart by an id of their own, shares by their path. */
const SOURCES = [
  { type: '115' },
  { type: 'aliyun' },
  { type: 'baidu' },
  { type: '123' },
  { type: 'guangya' },
  { type: 'local' },
  { type: 'samba', connectionId: 'a3f1c6d27b904e5f8a1d2c3b4e5f6071' },
  { type: 'nfs', connectionId: 'b4e2d7c38a0f4d6e9b2c1d4a5f6e7182' },
  { type: 'webdav', connectionId: 'c5d3e8b49f1a4c7d8c3b2e5f6a7d8293' },
] as const;

/**
 * A library of any size, always the same for the same size: films, series with their episodes and
 * files without a match, in several sources, and songs. The titles are those of the stand-in servers,
 * so that pages find details and pictures for them; `titles` remembers which ones.
 */
export function madeUpLibrary(
  size: LibrarySize,
  { titles = new Titles(new Store()), now = Date.now() } = {},
): MadeUpLibrary {
  // Seeded with a fixed text. The draws are taken in row order, two for each history row, so one
  // more draw in between would change all values after it.
  const random = randomOf('library');
  const media = madeUpVideos(size.videos, titles, now);
  // History and favourites of videos are picked from this shorter list, so their default tenth is
  // a tenth of the titles and not of the files.
  const files = onePerTitle(media);
  const music = Array.from({ length: size.songs }, (_, index) => madeUpSong(index, now));
  // Picks rows spread over the whole list instead of the first ones. With 25 rows and no count, 3
  // are wanted and the step is 8: rows 0, 8, 16 and 24 match, and the slice drops the last. The
  // inner maximum avoids a division by zero for a count of 0, which gives an empty list; the outer
  // one keeps the step at 1 or more when more rows are wanted than there are.
  const some = <T>(rows: readonly T[], count = Math.ceil(rows.length / 10)) => {
    const step = Math.max(1, Math.floor(rows.length / Math.max(count, 1)));
    return rows.filter((_, index) => index % step === 0).slice(0, count);
  };
  return {
    media,
    mediaHistory: some(files, size.played).map((row, index) => {
      // From 90 up to just under 150 minutes. The watched part is a fraction of it and so stays
      // below the total.
      const totalDuration = 90 * MINUTE + Math.floor(random() * 60 * MINUTE);
      return ScraperMediaHistoryEntity.create({
        mediaPath: row.path,
        watchedAt: now - index * 37 * MINUTE,
        watchDuration: Math.floor(totalDuration * random()),
        totalDuration,
        thirdPartId: row.thirdPartId,
        mediaId: row.mediaId,
        season: row.season,
        episode: row.episode,
      });
    }),
    mediaFavorites: some(files, size.favorites).map((row, index) =>
      ScraperMediaFavoriteEntity.create({
        mediaPath: row.path,
        createdAt: now - index * 53 * MINUTE,
        priority: 3,
      }),
    ),
    music,
    musicHistory: some(music, size.played).map((row, index) =>
      ScraperMusicHistoryEntity.create({
        mediaPath: row.path,
        watchedAt: now - index * 4 * MINUTE,
        musicId: row.musicId,
      }),
    ),
    musicFavorites: some(music, size.favorites).map((row, index) =>
      ScraperMusicFavoriteEntity.create({ mediaPath: row.path, createdAt: now - index * MINUTE }),
    ),
  };
}

/** Stores the library and the connections that its shares belong to. */
export async function storeLibrary(database: AppDatabase, library: MadeUpLibrary): Promise<void> {
  await storeConnections(database);
  // Media and songs stand before the history and favourites that refer to their paths. Tables with
  // a unique index on mediaPath are told that column when saving, since a clash can come from
  // there as well as from the id. Video history has no such index.
  const statements: Statement[] = [
    ...library.media.map((row) => scraperMediaTable.save(row)),
    ...library.mediaHistory.map((row) => scraperMediaHistoryTable.insertMissing(row)),
    ...library.mediaFavorites.map((row) => scraperMediaFavoriteTable.save(row, ['mediaPath'])),
    ...library.music.map((row) => scraperMusicTable.save(row)),
    ...library.musicHistory.map((row) => scraperMusicHistoryTable.save(row, ['mediaPath'])),
    ...library.musicFavorites.map((row) => scraperMusicFavoriteTable.save(row, ['mediaPath'])),
  ];
  // Keeps a single message to the database at a moderate size: 4500 statements go as 2000, 2000
  // and 500. Each batch is awaited, so the order above also holds across batches.
  for (let start = 0; start < statements.length; start += 2000) {
    await database.connection.batch(statements.slice(start, start + 2000));
  }
}

async function storeConnections({ connection }: AppDatabase): Promise<void> {
  const createdAt = Date.now();
  // Taken apart by position, so the shares in SOURCES have to stay in the order samba, nfs,
  // webdav. The ids must be the same as those in the file paths, or the files would belong to no
  // stored connection.
  const [samba, nfs, webdav] = SOURCES.filter((source) => 'connectionId' in source);
  const login = { username: 'family', password: 'made-up-password' };
  await connection.batch([
    smbConnectionTable.save(
      smbConnectionTable.row({
        id: samba!.connectionId,
        name: '客厅的硬盘',
        ip: '127.0.0.1',
        sharePath: 'media',
        createdAt,
        ...login,
      }),
    ),
    nfsConnectionTable.save(
      nfsConnectionTable.row({
        id: nfs!.connectionId,
        name: '书房',
        ip: '127.0.0.1',
        sharePath: '/media',
        createdAt,
      }),
    ),
    webDavConnectionTable.save(
      webDavConnectionTable.row({
        id: webdav!.connectionId,
        name: '网盘备份',
        url: 'http://127.0.0.1/dav',
        createdAt,
        ...login,
      }),
    ),
  ]);
}

/** Half of the files are films, most of the others episodes, every fiftieth has no match. */
function madeUpVideos(count: number, titles: Titles, now: number): ScraperMediaEntity[] {
  const rows: ScraperMediaEntity[] = [];
  // Adds one file; its place in the list decides its source, its id and its age.
  const add = (folder: string, name: string, found: ScrapedMetadata | null) => {
    const index = rows.length;
    // Forty files in a row share a source. Files 0 to 39 are on the first, 240 to 279 on samba,
    // and after 360 files the round begins again.
    const source = SOURCES[Math.floor(index / 40) % SOURCES.length]!;
    const isShare = 'connectionId' in source;
    const path = `${folder}/${name}`;
    // A share's path carries the connection id, and its file is known by the path within the
    // share. A drive's file gets a number instead, such as 2000000005 for index 5.
    const file = {
      path: isShare
        ? `${source.type}://${source.connectionId}/${path}`
        : `${source.type}://${path}`,
      thirdPartId: isShare ? `/${path}` : `${2_000_000_000 + index}`,
      scraperType: source.type,
      connectionId: isShare ? source.connectionId : null,
      mediaResult: found,
    };
    rows.push(convertToScraperMediaEntity(file, now - index * 11 * MINUTE, () => {}));
  };

  // Counts titles, while the limit is on files. The inner loop tests the limit too, so a series is
  // cut off in the middle when the count is reached.
  for (let title = 0; rows.length < count; title++) {
    const { name, year } = madeUpTitle(title);
    // Of fifty titles in a row, number 49 is a camera clip without a match, 7 and 32 are series,
    // and the other 47 are films.
    if (title % 50 === 49) {
      add('相机', `VID_${title}.mp4`, null);
    } else if (title % 25 !== 7) {
      const film = titles.named('movie', name, year);
      add(`电影/${name} (${year})`, `${name}.${year}.1080p.mkv`, metadata(film, null, null));
    } else {
      const series = titles.named('tv', name, null, 2);
      for (const { number, episodes } of series.seasons) {
        for (let episode = 1; episode <= episodes && rows.length < count; episode++) {
          // Season 2, episode 7 becomes S02E07.
          const code = `S0${number}E${`${episode}`.padStart(2, '0')}`;
          add(
            `剧集/${name}/Season ${number}`,
            `${name}.${code}.mkv`,
            metadata(series, number, episode),
          );
        }
      }
    }
  }
  return rows;
}

/** Picture paths, not addresses: the stand-in that draws them may have another port next time. */
function metadata(title: Title, season: number | null, episode: number | null): ScrapedMetadata {
  const file = { type: title.type, name: title.name, year: null, season, episode };
  const found = searchRecord(title, '', file) as ScrapedMetadata;
  // The nulls follow the spread so that they win over the addresses in the found record.
  return { ...found, posterSrc: null, backdropSrc: null };
}

function madeUpTitle(index: number): { name: string; year: number } {
  // Reads the index like a number with the place as its fastest digit, then the thing, then the
  // sequel. Index 17 gives the second place and second thing, 256 the first pair again with the
  // first sequel name. After 16 × 16 × 16 = 4096 titles the names would repeat, so a number is
  // added, starting with 2.
  const place = PLACES[index % PLACES.length];
  const thing = THINGS[Math.floor(index / PLACES.length) % THINGS.length];
  const part = Math.floor(index / (PLACES.length * THINGS.length));
  const sequel = part % SEQUELS.length;
  const round = Math.floor(part / SEQUELS.length);
  const name = `${place}${thing}${SEQUELS[sequel]}${round === 0 ? '' : ` ${round + 1}`}`;
  // Since 7 and 40 share no factor, forty titles in a row get forty different years from 1985 to
  // 2024. Index 17 gives 119 % 40 = 39, so 2024.
  return { name, year: 1985 + ((index * 7) % 40) };
}

function madeUpSong(index: number, now: number): ScraperMusicEntity {
  // Each song has a seed of its own, so it stays the same however many songs are asked for. The
  // order of the draws below still matters.
  const random = randomOf(`song ${index}`);
  const artist = pick(random, SINGERS);
  // Only the place stays the same for twelve songs; the second half is drawn for each song, as is
  // the artist.
  const album = `${PLACES[Math.floor(index / 12) % PLACES.length]}${pick(random, THINGS)}`;
  const title = `${pick(random, PLACES)}的${pick(random, THINGS)}`;
  // Songs change their source after every 120, so song 720 is the first on samba.
  const source = SOURCES[Math.floor(index / 120) % SOURCES.length]!;
  const isShare = 'connectionId' in source;
  const path = `音乐/${artist}/${album}/${index + 1} ${title}.flac`;
  // The song number and the drive file number start from different bases, so both can be derived
  // from the index without being equal.
  return ScraperMusicEntity.create({
    path: isShare ? `${source.type}://${source.connectionId}/${path}` : `${source.type}://${path}`,
    musicId: 500_000 + index,
    title,
    artist,
    album,
    duration: 150_000 + Math.floor(random() * 150_000),
    lyrics: random() < 0.5 ? `[00:01.00]${title}\n[00:12.50]${artist}` : null,
    thirdPartId: isShare ? `/${path}` : `${3_000_000_000 + index}`,
    createdAt: now - index * 7 * MINUTE,
    scraperType: source.type,
    connectionId: isShare ? source.connectionId : null,
  });
}
