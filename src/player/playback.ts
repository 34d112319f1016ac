import { errorText } from '../base/mask-secrets';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { logcate } from '../host/log';
import { answerPlayer, libraryCallbacks } from './library-callbacks';
import { episodeMap, type MediaMap } from './media-map';
import { mediaTagListener } from './media-tags';
import type { PlayAddresses } from './play-address';
import { isHostAnswer, type PlayerServices, playerChannel } from './player-services';

/**
 * Starts the host's player. It covers the app and asks back for what it needs, so the last start
 * decides which questions are answered.
 */
export function playbackStarts(services: PlayerServices, addresses: PlayAddresses) {
  const channel = playerChannel(services);
  const answerLibrary = answerPlayer(libraryCallbacks(services, addresses));
  const listenToMediaTags = mediaTagListener(services);

  /** The host shows its own message when it cannot play; here only the log hears of it. */
  async function start(method: string, args: unknown): Promise<void> {
    try {
      await channel.invoke(method, args);
    } catch (error) {
      if (!isHostAnswer(error)) throw error;
      logcate(`播放失败: ${errorText(error)}`);
    }
  }

  async function startLibraryItem(row: ScraperMediaEntity, map: MediaMap): Promise<void> {
    if (row.thirdPartId === null) throw new Error(`No file to play: ${row.path}`);
    listenToMediaTags(row.path);
    channel.setHandler(answerLibrary);
    await start('playScraperMedia', map);
  }

  return {
    /** Plays an address; the host asks nothing about it. */
    play: (url: string) => start('play', { url }),

    playWithHeader: (url: string, headers: Readonly<Record<string, unknown>>) =>
      start('play', { url, header: headerText(headers) }),

    playScraperMedia: (row: ScraperMediaEntity, logoUrl: string | null = null) =>
      startLibraryItem(row, ScraperMediaEntity.toMap(row, logoUrl)),

    /** Plays one file of a season; the row is the season's. */
    playScraperMediaOnEpisode: (
      row: ScraperMediaEntity,
      { fileId, episode }: { fileId: string; episode: number },
      logoUrl: string | null = null,
    ) => {
      const source = services.findSource(row.scraperType);
      const wholeId = source?.wholeFileId?.(fileId, row.thirdPartId) ?? fileId;
      return startLibraryItem(row, { ...episodeMap(row, wholeId, logoUrl), episode });
    },
  };
}

/** One JSON object whose values are all texts; "" without any. */
export function headerText(headers: Readonly<Record<string, unknown>>): string {
  const given = Object.entries(headers).filter(
    ([, value]) => value !== null && value !== undefined,
  );
  if (given.length === 0) return '';
  return JSON.stringify(Object.fromEntries(given.map(([name, value]) => [name, String(value)])));
}
