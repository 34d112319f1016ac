import { runGivingWay } from '../../base/give-way';
import { mapInSteps } from '../../base/steps';
import type { SqlValue } from '../../host/host';
import type { Connection } from './connection';
import type { RowOf, Table } from './table';
import { withSetUp } from './with-set-up';

/** A whole library takes the file up to a second; whatever is asked meanwhile would wait for it. */
const PIECE = 1000;

interface News {
  /** Differs when the file was opened anew: nobody knows then what happened before. */
  first: number;
  last: number;
  /** The ids of changed rows, as JSON. */
  changed: string;
}

/**
 * A long list that is read again after each change. Only new and changed rows come from the file;
 * the others are the same objects as the last time.
 */
// biome-ignore lint/suspicious/noExplicitAny: a table of any columns
export class KeptRows<T extends Table<any>> {
  /** By their ids in the file. */
  readonly #rows = new Map<number, RowOf<T>>();
  #first = 0;
  #last = 0;
  readonly #newsTable: string;
  readonly #withNews: ReturnType<typeof withSetUp>;

  constructor(
    private readonly connection: Connection,
    private readonly table: T,
  ) {
    this.#newsTable = `${table.name}_news`;
    this.#withNews = withSetUp(connection, noteChanges(table.name, this.#newsTable));
  }

  /** `ids` selects the rows' ids as "id", in the order of the list. */
  async read(ids: string, params: readonly SqlValue[] = []): Promise<RowOf<T>[]> {
    await this.#forgetChanged();
    const sql = `SELECT json_group_array(id) AS ids FROM (${ids})`;
    const [found] = await this.connection.query<{ ids: string }>(sql, params);
    const wanted: number[] = JSON.parse(found!.ids);
    const missing: number[] = [];
    const look = (id: number, place: number) => {
      const row = this.#rows.get(id);
      if (!row) missing.push(place);
      return row;
    };
    const rows = await runGivingWay(mapInSteps(wanted, look));
    await this.#complete(rows, wanted, missing);
    // Rows that were deleted on the way are missing.
    return rows.includes(undefined)
      ? rows.filter((row) => row !== undefined)
      : (rows as RowOf<T>[]);
  }

  async #forgetChanged(): Promise<void> {
    const table = this.#newsTable;
    const sql = `SELECT min(id) AS first, max(id) AS last, (SELECT json_group_array(changed) FROM ${table} WHERE id > ?1) AS changed FROM ${table}`;
    const [news] = await this.#withNews(() => this.connection.query<News>(sql, [this.#last]));
    const { first, last, changed } = news!;
    if (first !== this.#first) this.#rows.clear();
    else for (const id of JSON.parse(changed)) this.#rows.delete(id);
    this.#first = first;
    this.#last = last;
  }

  /** Reads the missing rows, two pieces at a time, so that the file does not wait for the page. */
  async #complete(
    rows: (RowOf<T> | undefined)[],
    ids: readonly number[],
    missing: number[],
  ): Promise<void> {
    const sql = `SELECT library.* FROM json_each(?1) AS wanted LEFT JOIN ${this.table.name} AS library ON library.rowid = wanted.value`;
    const read = async () => {
      while (missing.length > 0) {
        const places = missing.splice(0, PIECE);
        const wanted = JSON.stringify(places.map((place) => ids[place]));
        const found = await this.connection.all(this.table, sql, [wanted]);
        for (const [index, row] of found.entries()) {
          // A row that was deleted on the way comes without any value.
          if (row[this.table.options.key] === null) continue;
          const place = places[index]!;
          rows[place] = row;
          this.#rows.set(ids[place]!, row);
        }
      }
    };
    await Promise.all([read(), read()]);
  }
}

/** Triggers write the id of each row that changes into a table in memory. */
function noteChanges(table: string, news: string): string[] {
  const note = (event: string, row: string) =>
    `CREATE TEMP TRIGGER IF NOT EXISTS ${news}_${event} AFTER ${event} ON main.${table} BEGIN INSERT INTO ${news} (changed) VALUES (${row}.rowid); END`;
  return [
    `CREATE TEMP TABLE IF NOT EXISTS ${news} (id INTEGER PRIMARY KEY, changed INTEGER)`,
    // The first id tells one opening of the file from another.
    `INSERT INTO ${news} SELECT abs(random() % 1000000000000), 0 WHERE NOT EXISTS (SELECT 1 FROM ${news})`,
    note('INSERT', 'new'),
    note('UPDATE', 'new'),
    note('DELETE', 'old'),
  ];
}
