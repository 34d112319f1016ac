import type { Store } from '../../frame/store';
import { catalogue } from './catalogue';
import { type FileTitle, readFileTitle } from './file-title';
import { invent, inventedId, inventPeople, plain, type Seed } from './invented';
import type { MediaType, Title } from './title';

/** The catalogue of all titles: the ones known by heart and those invented for users' files. */
export class Titles {
  #byId = new Map<string, Title>();
  #byName = new Map<string, Title>();
  #seeds = new Map<string, Seed>();
  /** Seeds that the store does not have yet. */
  #news = new Map<string, Seed>();

  constructor(private store: Store) {
    for (const { title, names } of catalogue) {
      this.#byId.set(`${title.type}/${title.id}`, title);
      for (const name of names) this.#byName.set(`${title.type}/${plain(name)}`, title);
    }
    for (const { key, value } of store.list<Seed>('title', '')) this.#seeds.set(key, value);
  }

  /** Recognises many files at once; undefined for those that nobody knows. */
  recognise(files: { path: string; mediaType: string | null }[]): (Recognised | undefined)[] {
    const found = files.map(({ path, mediaType }) => {
      const file = readFileTitle(path, mediaType);
      return file && { file, title: this.named(file.type, file.name, file.year, file.season ?? 1) };
    });
    this.store.putMany('title', '', this.#news);
    this.#news.clear();
    return found;
  }

  /** The title of this name; one is invented when the catalogue has none. */
  named(type: MediaType, name: string, year: number | null = null, season = 1): Title {
    const known = this.#known(type, name);
    if (known) return known;
    const id = inventedId(type, { name, year, seasons: 1 });
    const key = `${type}/${id}`;
    const old = this.#seeds.get(key);
    if (old && old.seasons >= season) return invent(type, id, old);
    const seed = { name, year, ...old, seasons: Math.max(season, 1) };
    this.#seeds.set(key, seed);
    this.#news.set(key, seed);
    return invent(type, id, seed);
  }

  byId(type: string, id: number): Title | undefined {
    const key = `${type}/${id}`;
    // A library that was made up while the servers run has titles that only the store knows.
    const seed = this.#seeds.get(key) ?? this.store.get<Seed>('title', '', key);
    return this.#byId.get(key) ?? (seed && invent(type as MediaType, id, seed));
  }

  /** Known titles whose name holds the text, the best known first; then one made for the text. */
  search(text: string): Title[] {
    const wanted = plain(text);
    if (!wanted || /unknown/i.test(text)) return [];
    const known = catalogue
      .filter(({ names }) => names.some((name) => plain(name).includes(wanted)))
      .map(({ title }) => title);
    const made = (['movie', 'tv'] as const).map((type) => this.named(type, text.trim()));
    this.store.putMany('title', '', this.#news);
    this.#news.clear();
    return [...new Set([...known, ...made])];
  }

  /** Ids of all films and series in which somebody takes part. */
  worksOf(person: number): Record<MediaType, number[]> {
    const works: Record<MediaType, number[]> = { movie: [], tv: [] };
    for (const { type, id, people } of this.#byId.values()) {
      if (people.some((one) => one.id === person)) works[type].push(id);
    }
    for (const key of this.#seeds.keys()) {
      const [type, id] = key.split('/') as [MediaType, string];
      if (inventPeople(Number(id)).some((one) => one.id === person)) works[type].push(Number(id));
    }
    return works;
  }

  /** Files often carry a title in two languages: "大雄兔 Big Buck Bunny". */
  #known(type: MediaType, name: string): Title | undefined {
    const chinese = name.match(/[\p{Script=Han}\d：:·]+/gu)?.join('') ?? '';
    const latin = name.replace(/\p{Script=Han}+/gu, ' ');
    for (const form of [name, chinese, latin]) {
      const key = plain(form);
      const title = key && this.#byName.get(`${type}/${key}`);
      if (title) return title;
    }
    return undefined;
  }
}

export interface Recognised {
  file: FileTitle;
  title: Title;
}
