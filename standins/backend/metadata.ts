/*
 * Answers questions about one film or series, and lists the works of a person. A shared helper
 * reads type and id from the query, looks the title up and wraps what a record builder makes of
 * it. A title that is not found ends in a 404 refusal before a builder runs.
 */
import type { Call } from '../frame/server';
import { refusal, success } from './envelope';
import type { MediaApi } from './media-api';
import {
  creditsRecord,
  detailRecord,
  imagesRecord,
  ratingRecord,
  seasonRecord,
} from './titles/records';
import type { Title } from './titles/title';
import type { Titles } from './titles/titles';

/** Everything that is told about one film or series. */
export function serveMetadata(api: MediaApi, titles: Titles): void {
  const route = (
    name: string,
    idKey: string,
    typeKey: string | null,
    answer: (title: Title, call: Call) => object,
  ) =>
    api.forUser('GET', `/mediaplay/media/${name}`, (_, call) => {
      // A null typeKey marks a route that serves series alone.
      const type = typeKey === null ? 'tv' : (call.query.get(typeKey) ?? '');
      const title = titles.byId(type, Number(call.query.get(idKey)));
      return title ? success(answer(title, call)) : refusal('影片不存在', 404);
    });

  route('getMediaDetail', 'id', 'type', (title, { address }) => detailRecord(title, address));
  route('getCredits', 'id', 'type', (title, { address }) => creditsRecord(title, address));
  route('getTMBDMediaImgs', 'id', 'type', imagesRecord);
  route('getMediaRating', 'mediaId', 'mediaType', ratingRecord);
  route('getMediaInfos', 'id', null, (title, { query, address }) => {
    // A missing number becomes 0. Season 5 of a series whose last season has 8 episodes is made up
    // with 8 episodes and the series' own date; with no seasons at all it gets 12.
    const number = Number(query.get('seasonNumber'));
    // Specials, or a season that only the user has: as long as the others.
    const season = title.seasons.find((one) => one.number === number) ?? {
      number,
      date: title.date,
      episodes: title.seasons.at(-1)?.episodes ?? 12,
    };
    return seasonRecord(title, season, address);
  });
  api.forUser('GET', '/mediaplay/media/getPersonRelateMedias', (_, { query }) =>
    success(titles.worksOf(Number(query.get('personId')))),
  );
}
