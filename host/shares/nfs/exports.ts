import { HostError } from '../../../src/host/host';
import { namesOf, type ShareServer } from '../share-server';
import { getFileSystem, getHandle, type Operation } from './operations';

/** So long the exports that a server told count when many files are asked for; in milliseconds. */
const LASTING = 60_000;

/** The one tree in which a server shows all its exports. */
interface Tree extends Pick<ShareServer, 'list'> {
  ask<Result>(names: readonly string[], what: Operation<Result>): Promise<Result>;
}

/** The folders that a server really shares. NFS 4 has no list of them. */
export class Exports {
  #told: { readonly paths: readonly string[]; readonly since: number } | null = null;

  /** `askService` asks the service that knows them, which not every server has. */
  constructor(
    private readonly tree: Tree,
    private readonly askService: () => Promise<string[]>,
  ) {}

  async find(): Promise<string[]> {
    const root = await this.tree.ask([], getFileSystem);
    return root.hasRoom ? this.#findTold() : this.#below('/', root.id);
  }

  /** Whether a missing file is missing in an export. Where only exports hang, an export is away. */
  async hold(file: readonly string[]): Promise<boolean> {
    let folder = file.slice(0, -1);
    while (folder.length > 0 && !(await this.#isThere(folder))) folder = folder.slice(0, -1);
    const root = await this.tree.ask([], getFileSystem);
    if (!root.hasRoom) return (await this.tree.ask(folder, getFileSystem)).id !== root.id;
    const isKnown = this.#told && performance.now() - this.#told.since < LASTING;
    const paths = isKnown ? this.#told!.paths : await this.#findTold();
    return paths.some((path) => namesOf(path).every((name, index) => name === folder[index]));
  }

  /** Some servers show folders of their own disk on the way to the exports. */
  async #findTold(): Promise<string[]> {
    const told = await this.askService().catch(() => []);
    const found = await Promise.all(told.map((path) => this.#isThere(namesOf(path))));
    const exports = told.filter((_, index) => found[index]);
    const paths = exports.length > 0 ? exports : await this.#foldersIn('/');
    this.#told = { paths, since: performance.now() };
    return paths;
  }

  /** The way to an export belongs to the root; with the export another file system begins. */
  async #below(folder: string, rootSystem: string): Promise<string[]> {
    const exports: string[] = [];
    for (const path of await this.#foldersIn(folder)) {
      const { id } = await this.tree.ask(namesOf(path), getFileSystem);
      exports.push(...(id === rootSystem ? await this.#below(path, rootSystem) : [path]));
    }
    return exports;
  }

  async #foldersIn(folder: string): Promise<string[]> {
    const entries = await this.tree.list(folder);
    return entries.filter(({ isDirectory }) => isDirectory).map(({ path }) => path);
  }

  async #isThere(names: readonly string[]): Promise<boolean> {
    try {
      await this.tree.ask(names, getHandle);
      return true;
    } catch (error) {
      if (error instanceof HostError && error.code === 'missing') return false;
      throw error;
    }
  }
}
