/*
 * Turns served items into the plain objects that go out as JSON, in the shape each kind of server
 * uses. A list entry from listed is the base, and whole spreads it and adds the story, genres,
 * people, chapters and media sources. Ids come from the kind's rules, and a user's marks are read
 * from UserItems at each call. Fields set to undefined drop out once the object is written as
 * JSON. The one state kept here is the people map, which whole fills and the picture route reads
 * later.
 */
import { episodeStories, genreNames } from '../backend/titles/records';
import type { Person } from '../backend/titles/title';
import type { ServedFile, ServedItem } from './served-items';
import { hexId, type KindRules } from './server-kinds';
import { type KeptForUser, TICKS, type UserItems } from './user-data';

/** Items and files as the servers write them: what is empty is left out. */
export class ItemAnswers {
  /** By their ids. */
  readonly people = new Map<string, string>();

  constructor(
    private readonly rules: KindRules,
    private readonly users: UserItems,
  ) {}

  /** As it stands in a list. */
  listed(item: ServedItem): Record<string, unknown> {
    // Having files decides what is a folder: libraries, series and seasons have none, so they get
    // no running time and no media type. The spreads at the end add what only some types have, and
    // give nothing for the others.
    const { given, type } = item;
    const kept = this.users.of(item);
    const isFolder = item.files.length === 0;
    return {
      Name: item.name,
      ServerId: hexId(this.rules.product),
      Id: this.#id(item),
      CanDelete: false,
      Container: item.files[0]?.container,
      Path: given.path ?? item.files[0]?.path,
      RunTimeTicks: isFolder ? undefined : item.seconds * TICKS,
      IsFolder: isFolder,
      Type: type,
      CollectionType: given.collectionType,
      MediaType: isFolder ? undefined : 'Video',
      UserData: this.userData(item, kept),
      ImageTags: { Primary: hexId(item.name) },
      BackdropImageTags: [],
      ...this.#facts(item),
      ...this.#place(item),
    };
  }

  /** The answer to a question for this item alone. */
  whole(item: ServedItem): Record<string, unknown> {
    // A season or an episode takes genres and people from its series, while the Tmdb id below is
    // that of the item's own title. Overview has to stand after the spread of listed, since for a
    // season that one already holds an undefined Overview which would otherwise win.
    const { genres, people, overview } = item.series?.title ?? item.title;
    return {
      ...this.listed(item),
      Overview: item.type === 'Episode' ? this.#story(item) : overview,
      Genres: genres.map((genre) => genreNames[genre]),
      GenreItems: genres.map((genre) => ({ Name: genreNames[genre], Id: this.genreId(genre) })),
      People: people.map((person) => this.#person(person)),
      ProviderIds: { Tmdb: `${item.title.id}` },
      Chapters: item.files.length > 0 ? this.#chapters(item) : undefined,
      MediaSources: item.files.length > 0 ? this.sources(item) : undefined,
    };
  }

  /**
   * One source for each file, in the order of item.files. The ids depend on that order, because
   * the film route finds the file again by comparing sourceId at each index. Size is the same for
   * all files and does not fit into 32 bits.
   */
  sources(item: ServedItem): Record<string, unknown>[] {
    return item.files.map((file, index) => ({
      Protocol: 'File',
      Id: this.sourceId(item, index),
      Path: file.path,
      Type: 'Default',
      // Some readers of files name all that a format may be called.
      Container: file.container === 'mp4' ? 'mov,mp4,m4a,3gp,3g2,mj2' : file.container,
      Size: 8_123_456_789,
      Name: file.name,
      RunTimeTicks: file.seconds * TICKS,
      SupportsTranscoding: true,
      SupportsDirectStream: true,
      SupportsDirectPlay: true,
      MediaStreams: streamsOf(file),
      Formats: [],
      RequiredHttpHeaders: {},
    }));
  }

  /** The first file bears the item's own id. */
  sourceId(item: ServedItem, index: number): string {
    // With a root path the first source is told apart from its item by a prefix: item 5 of an Emby
    // has the id 60005 and the source mediasource_60005. Later files hash number and index
    // together, so the second file of item 5 is the hash of "5 1".
    if (index === 0) return this.rules.root ? `mediasource_${this.#id(item)}` : this.#id(item);
    return hexId(`${item.number} ${index}`);
  }

  /**
   * Lists of genres, whole items and the GenreIds filter all take their ids from here, so a genre
   * picked from an answer matches in a query.
   */
  genreId(genre: number): string | number {
    return this.rules.root ? genre : hexId(`genre ${genre}`);
  }

  /**
   * Without a second argument the marks are read afresh, so a call right after a change shows the
   * new state.
   */
  userData(item: ServedItem, kept: KeptForUser = this.users.of(item)): Record<string, unknown> {
    // A folder has length 0. The check for a position above 0 keeps its percentage from becoming 0
    // / 0. A position at a quarter of the length gives 25.
    const length = item.seconds * TICKS;
    return {
      PlayedPercentage: kept.position > 0 ? (kept.position / length) * 100 : undefined,
      PlaybackPositionTicks: kept.position,
      PlayCount: kept.playCount,
      IsFavorite: kept.isFavorite,
      LastPlayedDate: kept.playedAt ? new Date(kept.playedAt).toISOString() : undefined,
      Played: kept.isPlayed,
      Key: `${item.number}`,
    };
  }

  /**
   * Remembers the name under the id as a side effect. The picture route draws a person from that
   * map, so it knows only people who were in an answer of whole before.
   */
  #person({ id, name, character, job }: Person): Record<string, unknown> {
    // The million keeps people clear of items, whose numbers count up from 1: on an Emby, person 7
    // becomes 1060007 and item 7 becomes 60007.
    const Id = this.rules.idOf(1_000_000 + id);
    this.people.set(Id, name);
    const PrimaryImageTag = hexId(name);
    return { Name: name, Id, Role: character, Type: job ?? 'Actor', PrimaryImageTag };
  }

  #id({ number }: ServedItem): string {
    return this.rules.idOf(number);
  }

  #facts(item: ServedItem): Record<string, unknown> {
    // Other types leave before item.title is read, because reading it would invent a title for an
    // item that has none.
    if (item.type !== 'Movie' && item.type !== 'Series') return {};
    // The date starts with its four-digit year, so 2019-05-01 gives the year 2019.
    const { date, rating } = item.title;
    return {
      PremiereDate: `${date}T00:00:00.0000000Z`,
      ProductionYear: Number(date.slice(0, 4)),
      CommunityRating: rating,
      OfficialRating: 'PG-13',
    };
  }

  /** Where a season or an episode belongs. */
  #place(item: ServedItem): Record<string, unknown> {
    const { series, given } = item;
    // Films and libraries have no series, and a series is its own, so none of them gets a place.
    if (!series || series === item) return {};
    // An episode's parent is its season. For a season this stays null, and IndexNumber is then the
    // season's own number with no ParentIndexNumber beside it.
    const season = item.type === 'Episode' ? given.parent! : null;
    return {
      IndexNumber: given.index,
      ParentIndexNumber: season?.given.index,
      SeriesName: series.name,
      SeriesId: this.#id(series),
      SeasonId: season ? this.#id(season) : undefined,
      SeasonName: season?.name,
      SeriesPrimaryImageTag: hexId(series.name),
      Overview: item.type === 'Episode' ? this.#story(item) : undefined,
    };
  }

  /**
   * The number picks the story, so an episode tells the same one in a list and when asked for
   * alone.
   */
  #story({ number }: ServedItem): string {
    return episodeStories[number % episodeStories.length]!;
  }

  /** Emby marks where intro and credits are; elsewhere only names can tell. */
  #chapters({ seconds }: ServedItem): Record<string, unknown>[] {
    // Start times in seconds. The credits begin five seconds before the end: at 21 for a film of
    // 26 seconds, at 17 for an episode of 22.
    const marks = [
      [0, '第1章', 'Chapter'],
      [2, '片头', 'IntroStart'],
      [5, '片头结束', 'IntroEnd'],
      [seconds - 5, '片尾', 'CreditsStart'],
    ] as const;
    return marks.map(([at, name, marker], index) => ({
      StartPositionTicks: at * TICKS,
      Name: name,
      ...(this.rules.root && { MarkerType: marker, ChapterIndex: index }),
    }));
  }
}

/**
 * Picture and sound are described alike for every file; only the subtitle depends on the file
 * given.
 */
function streamsOf({ subtitle }: ServedFile): Record<string, unknown>[] {
  const streams: Record<string, unknown>[] = [
    {
      Codec: 'vp9',
      DisplayTitle: '720p VP9 SDR',
      Type: 'Video',
      Index: 0,
      Width: 1280,
      Height: 720,
      IsDefault: true,
      AverageFrameRate: 25,
    },
    {
      Codec: 'opus',
      Language: 'chi',
      DisplayTitle: 'Chinese',
      Type: 'Audio',
      Index: 1,
      Channels: 2,
    },
  ];
  // Index 2 follows the video at 0 and the audio at 1, and has to move if a stream is put before
  // it.
  if (subtitle) {
    streams.push({
      Codec: 'subrip',
      Language: 'chi',
      DisplayTitle: '中文 (SUBRIP)',
      Type: 'Subtitle',
      Index: 2,
      IsExternal: true,
      IsTextSubtitleStream: true,
      SupportsExternalStream: true,
      Path: '/films/a.zh.srt',
    });
  }
  return streams;
}
