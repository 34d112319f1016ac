import type { ScraperMusicRequest } from '../backend/music-results';
import { groupBy } from '../base/group-by';
import { isGarbled } from '../base/old-text';
import type { DatabaseRepository } from '../database/database-repository';
import { HandNamedSongs } from '../database/library/hand-matches';
import type { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import { dataOwner } from '../database/user/data-owner';
import type { VelmoraPlayer } from '../player/velmora-player';
import { readSongNames, type SongNames } from '../recognition/song-names';
import { musicRequest } from './music-scan';
import type { ScanNews } from './scan-news';
import type { ScraperMusicHelper } from './scraper-music-helper';

const BATCH = 10;

interface MisreadServices {
  readonly repository: Pick<DatabaseRepository, 'getOddlyNamedMusic' | 'getScraperMusicByPath'>;
  readonly music: Pick<ScraperMusicHelper, 'scrapeAndSaveMusic'>;
  readonly player: Pick<VelmoraPlayer, 'parseMusic'>;
}

/**
 * Songs whose names an older version, here or on another phone, has read wrongly. They are found by
 * their looks, so that whatever is not done now is done at the next start.
 */
export class MisreadSongs {
  constructor(
    private readonly services: MisreadServices,
    private readonly news: Pick<ScanNews, 'add'>,
    private readonly signal: AbortSignal,
  ) {}

  async readAgain(): Promise<void> {
    // The account hears of the new names, and it may be that of somebody else.
    if ((await dataOwner.key()) === null) return;
    const odd = await this.services.repository.getOddlyNamedMusic();
    const byHand = await HandNamedSongs.all();
    const songs = odd.filter((song) => !byHand.has(song.path) && isMisread(song));
    const places = groupBy(songs, (song) => `${song.scraperType}/${song.connectionId}`);
    for (const some of places.values()) {
      for (let start = 0; start < some.length && !this.signal.aborted; start += BATCH) {
        await this.#takeBatch(some.slice(start, start + BATCH));
      }
    }
  }

  async #takeBatch(songs: readonly ScraperMusicEntity[]): Promise<void> {
    const requests: ScraperMusicRequest[] = [];
    for (const song of songs) {
      const names = await this.#namesOf(song);
      if (names) requests.push(musicRequest(song, { ...names, duration: song.duration }));
    }
    if (requests.length === 0) return;
    const { scraperType, connectionId } = songs[0]!;
    await this.services.music.scrapeAndSaveMusic(requests, {
      scraperType: scraperType ?? '',
      connectionId,
      signal: this.signal,
      onStored: this.news.add,
      merge: (found) => this.#correct(found),
      isSilent: true,
    });
  }

  /** As a rule the wrong names still tell the right ones; null when the file cannot be read now. */
  async #namesOf(song: ScraperMusicEntity): Promise<SongNames | null> {
    const isLost = namesOf(song).some((name) => name !== null && isGarbled(name));
    return isLost ? this.services.player.parseMusic(song) : readSongNames(song);
  }

  /** What the user has corrected by hand stays, also what he does just now. */
  async #correct(found: ScraperMusicEntity): Promise<ScraperMusicEntity | null> {
    const song = await this.services.repository.getScraperMusicByPath(found.path);
    if (!song || (await HandNamedSongs.all()).has(song.path)) return null;
    const right = readSongNames(song);
    const choose = (name: keyof SongNames) =>
      song[name] !== null && right[name] === song[name] ? song[name] : found[name];
    const names = { title: choose('title'), artist: choose('artist'), album: choose('album') };
    return {
      ...song,
      // The backend may have learnt the wrong names from an older version.
      ...readSongNames(names),
      musicId: found.musicId ?? song.musicId,
      artistCover: found.artistCover ?? song.artistCover,
      albumCover: found.albumCover ?? song.albumCover,
    };
  }
}

function namesOf({ title, artist, album }: SongNames) {
  return [title, artist, album];
}

function isMisread(song: ScraperMusicEntity): boolean {
  const right = namesOf(readSongNames(song));
  return namesOf(song).some((name, index) => name !== right[index]);
}
