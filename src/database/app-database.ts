import type { Connection } from './connection';
import { scraperMediaDao } from './daos/scraper-media-dao';

/** The open database with one data-access object for each table, made when first asked for. */
export class AppDatabase {
  readonly #daos = new Map<unknown, unknown>();

  constructor(readonly connection: Connection) {}

  get scraperMediaDao() {
    return this.#dao(scraperMediaDao);
  }

  #dao<T>(create: (connection: Connection) => T): T {
    const known = this.#daos.get(create) as T | undefined;
    if (known) return known;
    const dao = create(this.connection);
    this.#daos.set(create, dao);
    return dao;
  }
}
