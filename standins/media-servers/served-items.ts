/*
 * Builds the tree of libraries, films, series, seasons and episodes that a media server offers.
 * makeItems creates parents before children, and each item enters itself into its parent's list
 * and takes the next number. Ids, age and the choice of stories hang on those numbers, so anything
 * added in the middle moves all that follows. A handful of real files stands behind all items.
 * Titles that the catalogue does not give are invented when first read.
 */
import { fileURLToPath } from 'node:url';
import { catalogue } from '../backend/titles/catalogue';
import { invent, inventedId } from '../backend/titles/invented';
import { episodeNames, seasonName } from '../backend/titles/records';
import type { MediaType, Title } from '../backend/titles/title';

/**
 * The address ends in a slash and keeps it as a path, so file names can be appended directly. The
 * conversion also undoes percent signs, which the Chinese names would suffer from in an address.
 */
const media = fileURLToPath(new URL('../media/', import.meta.url));
const start = '电影/远星：启程 (2019)/远星：启程 (2019) 720p';
const episodes = '电视剧/雾港来信 (2022)/Season';

/** A file that can be played, with its length in seconds. */
export interface ServedFile {
  /**
   * Where the file lies on disk. This is what gets sent, while path is only told to clients.
   */
  readonly real: string;
  /** As the server calls the version, and where it says that it lies. */
  readonly name: string;
  readonly path: string;
  /**
   * The ending without its dot.
   */
  readonly container: string;
  readonly seconds: number;
  readonly subtitle?: string;
}

/**
 * Items take these in turn, so every third film shares a file. Only the first has a subtitle.
 */
const films: ServedFile[] = [
  file(`${start}.webm`, 26, { subtitle: `${media}${start}.zh.srt` }),
  file('电影/远星：回声 (2021)/Far.Star.Echo.2021.720p.WEB-DL.VP9.mp4', 26),
  file('电影/远星：归航 (2024)/远星：归航 (2024).mkv', 26),
];
const episodeFiles: ServedFile[] = [
  file(`${episodes} 1/雾港来信.S01E01.720p.mp4`, 22),
  file(`${episodes} 1/雾港来信.S01E02.720p.mp4`, 22),
  file(`${episodes} 1/雾港来信.S01E03.720p.mp4`, 22),
];

function file(path: string, seconds: number, more: Partial<ServedFile> = {}): ServedFile {
  // Counts from the last dot, since names hold others: Far.Star.Echo.2021.720p.WEB-DL.VP9.mp4
  // gives mp4.
  const container = path.slice(path.lastIndexOf('.') + 1);
  return { real: media + path, name: '720p', path: `/${path}`, container, seconds, ...more };
}

type ServedType = 'CollectionFolder' | 'Movie' | 'Series' | 'Season' | 'Episode';

/**
 * What is known of an item when it is made. The rest, such as series, length and title, is worked
 * out by ServedItem.
 */
interface Given {
  readonly type: ServedType;
  readonly name: string;
  readonly parent?: ServedItem;
  readonly collectionType?: string;
  /**
   * Used only to invent a title; a known title brings its own date.
   */
  readonly year?: number;
  /**
   * A season's or an episode's number within its parent.
   */
  readonly index?: number;
  readonly path?: string;
  readonly files?: readonly ServedFile[];
  readonly known?: Title;
}

/** A library, or something in one. */
export class ServedItem {
  /**
   * Filled by the constructors of the children, in the order they are made.
   */
  readonly children: ServedItem[] = [];
  #title: Title | undefined;

  constructor(
    /** Ids are made of it; later items are newer. */
    readonly number: number,
    readonly given: Given,
  ) {
    // Making an item is enough to place it, so it must be made once only and after its parent.
    given.parent?.children.push(this);
    this.#title = given.known;
  }

  get type(): ServedType {
    return this.given.type;
  }
  get name(): string {
    return this.given.name;
  }
  get files(): readonly ServedFile[] {
    return this.given.files ?? [];
  }
  /**
   * The first file speaks for the item; without files the length is 0.
   */
  get seconds(): number {
    return this.files[0]?.seconds ?? 0;
  }
  /**
   * Climbs through the parents: an episode asks its season, which asks the series. Films end at
   * their library, which has no parent, and get null.
   */
  get series(): ServedItem | null {
    if (this.type === 'Series') return this;
    return this.given.parent?.series ?? null;
  }

  /** Made up when somebody asks: a large library has tens of thousands. */
  get title(): Title {
    const { name, year = null } = this.given;
    const type: MediaType = this.type === 'Movie' ? 'movie' : 'tv';
    const seed = { name, year, seasons: 1 };
    // Invented at most once for each item and then kept. Whatever is not a film counts as tv here,
    // libraries too, so callers check the type first where they want no title made.
    this.#title ??= invent(type, inventedId(type, seed), seed);
    return this.#title;
  }
}

const WHERE = '雾中 北方 最后的 沉默的 第七个 失落的 午夜 逆流 无名 晴朗的'.split(' ');
const WHAT =
  '来信 车站 证人 灯塔 旅人 河流 邮差 夏天 边境 回声 房间 钟声 海岸 花园 合唱 影子 航线 约定 雪夜 客人 码头 剧院 岛屿 火车 月光'.split(
    ' ',
  );

/** Any number of names, each once. */
function nameOf(index: number): string {
  // Ten beginnings and 25 endings make 250 names, after which a number is added. Index 37 gives
  // 逆流灯塔, and index 250 starts again with 雾中来信 2.
  const round = Math.floor(index / (WHERE.length * WHAT.length));
  const where = WHERE[index % WHERE.length];
  const what = WHAT[Math.floor(index / WHERE.length) % WHAT.length];
  return `${where}${what}${round > 0 ? ` ${round + 1}` : ''}`;
}

/** What a server holds: films, a library with exactly one page of them, an empty one, series. */
export function makeItems(filmCount: number): ServedItem[] {
  const items: ServedItem[] = [];
  const add = (given: Given) => {
    // Numbers start at 1, so the four libraries are 1 to 4 and the first film is 5. Changing
    // filmCount moves the numbers of all that comes after the large library.
    const item = new ServedItem(items.length + 1, given);
    items.push(item);
    return item;
  };
  const library = (name: string, collectionType: string) =>
    add({ type: 'CollectionFolder', name, collectionType });

  const large = library('电影', 'movies');
  const classics = library('Classics', 'movies');
  library('纪录片', 'movies');
  const shows = library('剧集', 'tvshows');

  // Catalogue films are taken from the last to the first. Once they run out the index turns
  // negative, title is undefined and nameOf supplies a name, so the invented films are the newer
  // ones.
  const known = catalogue.filter(({ title }) => title.type === 'movie').map(({ title }) => title);
  const [first, second] = films as [ServedFile, ServedFile];
  // One film has two files and so two media sources; the second borrows another film's file under
  // a name of its own.
  const versions = [first, { ...second, name: '1080p 导演剪辑版' }];
  for (let index = 0; index < filmCount; index++) {
    const title = known[known.length - 1 - index];
    const name = title?.name ?? nameOf(index);
    const isTwofold = name === '远星：启程';
    const files = isTwofold ? versions : [films[index % films.length]!];
    add({ type: 'Movie', name, parent: large, known: title, year: 1950 + (index % 75), files });
  }
  for (let index = 0; index < 100; index++) {
    const files = [films[index % films.length]!];
    // From index 10000 on, nameOf is in its 41st round, so each name ends in " 41", which is
    // swapped for the year: the first becomes 雾中来信 1900.
    const name = nameOf(10_000 + index).replace(/ .*/, ` ${1900 + index}`);
    add({ type: 'Movie', name, parent: classics, year: 1900 + index, files });
  }
  for (const { title } of catalogue.filter((one) => one.title.type === 'tv')) addSeries(title);
  // A series with 1000 episodes in one season, for lists that are long below a season too.
  const long = invent('tv', 1, { name: '长夜电台', year: 2010, seasons: 1 });
  addSeries({ ...long, seasons: [{ number: 1, date: long.date, episodes: 1000 }] });
  return items;

  function addSeries(title: Title): void {
    const { name } = title;
    const series = add({
      type: 'Series',
      name,
      parent: shows,
      known: title,
      path: `/电视剧/${name}`,
    });
    const isTwofold = name === '雾港来信';
    // Season 0 with two episodes goes in first, so it stands before season 1 among the children.
    if (isTwofold) addSeason(series, 0, 2);
    for (const { number, episodes: count } of title.seasons) {
      addSeason(series, number, count);
      // The same season once more, in a folder of its own.
      if (isTwofold && number === 1) addSeason(series, number, count, '1080p');
    }
  }

  // Two seasons may have the same index and differ in version only; each is an item with its own
  // number and path.
  function addSeason(series: ServedItem, index: number, count: number, version = '720p'): void {
    const path = `/电视剧/${series.name}/Season ${index} ${version}`;
    const name = seasonName(index);
    const season = add({ type: 'Season', name, parent: series, index, path });
    for (let episode = 1; episode <= count; episode++) {
      // Three real files serve all episodes in turn, so episode 4 plays the first again. Length
      // and container stay those of the real file, while name and path are replaced.
      const real = episodeFiles[(episode - 1) % episodeFiles.length]!;
      const files = [{ ...real, name: version, path: `${path}/E${episode}.mp4` }];
      // Adding the season's number lets seasons begin at different places in the list of names.
      const title = episodeNames[(season.number + episode) % episodeNames.length]!;
      add({ type: 'Episode', name: title, parent: season, index: episode, files });
    }
  }
}
