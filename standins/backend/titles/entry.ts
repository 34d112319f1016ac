/** A title as it is written down here. */
export interface Entry {
  name: string;
  original: string;
  /** Other names under which files of it may lie about. */
  also?: string[];
  date: string;
  language: string;
  country: string;
  genres: number[];
  runtime: number;
  rating: number;
  /** "导演 name" for a director, "name role" for an actor. */
  people: string[];
  overview: string;
}

export interface Film extends Entry {
  collection?: string;
}

export interface Series extends Entry {
  /** First day and number of episodes of each season. */
  seasons: [string, number][];
}
