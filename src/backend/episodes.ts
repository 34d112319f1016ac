import { flag, from, integer, list, type RecordOf, real, record, text } from '../base/json-readers';

const person = {
  gender: integer,
  credit_id: text,
  known_for_department: text,
  original_name: text,
  popularity: real,
  name: text,
  profile_path: text,
  id: integer,
};

export const episodeCrew = record({ ...person, job: text, department: text, adult: flag });
export type EpisodeCrew = RecordOf<typeof episodeCrew>;

export const episodeGuestStar = record({
  character: text,
  ...person,
  adult: flag,
  /** The place in the billing. */
  order: integer,
});
export type EpisodeGuestStar = RecordOf<typeof episodeGuestStar>;

/** One episode of a series: as the backend tells it, or made by the app for a file it found. */
export const episode = record({
  episodeType: from('episode_type', text),
  /** The whole address of the still. */
  stillPathSrc: text,
  productionCode: from('production_code', text),
  overview: text,
  showId: from('show_id', integer),
  seasonNumber: from('season_number', integer),
  /** In minutes. */
  runtime: (value) => (value === '' ? 0 : integer(value)),
  stillPath: from('still_path', text),
  crew: list(episodeCrew),
  guestStars: from('guest_stars', list(episodeGuestStar)),
  airDate: from('air_date', text),
  episodeNumber: from('episode_number', integer),
  voteAverage: from('vote_average', real),
  name: text,
  id: integer,
  voteCount: from('vote_count', integer),
  /** The source's id of the episode's file. */
  thirdPartId: from('third_part_id', text),
  /** In seconds; 0 when nobody knows. */
  duration: integer,
});
export type Episode = RecordOf<typeof episode>;

/** An episode of these values; what is not given is null. */
export function createEpisode(values: Partial<Episode>): Episode {
  return { ...nothing, ...values };
}
const nothing = episode({});

/** An episode of which only a file is known. */
export function episodeOfFile(values: Partial<Episode>): Episode {
  return createEpisode({
    episodeType: 'standard',
    productionCode: '',
    overview: '',
    stillPath: '',
    airDate: '',
    showId: -1,
    runtime: 0,
    crew: [],
    guestStars: [],
    ...values,
  });
}
