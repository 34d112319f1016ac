import type { SqlRow, SqlStatement, SqlValue } from '../../host/host';

/**
 * Describes the tables once: the row's type, the schema, the statements that write a row and the
 * reading of one all follow from the same list of columns.
 */
export type ColumnKind = 'text' | 'integer' | 'real' | 'boolean' | 'protected';

export interface Column<T> {
  readonly kind: ColumnKind;
  readonly required: boolean;
  /** The column's name in the file, where it is not the field's. */
  readonly columnName?: string;
  /** Never there; carries the type of the value. */
  readonly valueType?: (value: T) => T;
}

interface OptionalColumn<T> extends Column<T | null> {
  /** The same column, never null. */
  readonly required: false;
  readonly notNull: Column<T>;
}

function column<T>(kind: ColumnKind): OptionalColumn<T> {
  return { kind, required: false, notNull: { kind, required: true } };
}

export const text = column<string>('text');
export const integer = column<number>('integer');
export const real = column<number>('real');
export const boolean = column<boolean>('boolean');
/** A text that the file holds encrypted; rows carry the plain one. */
export const protectedText = column<string>('protected');

/** The column under another name than the field's. */
export function named<T>(columnName: string, column: Column<T>): Column<T> {
  return { kind: column.kind, required: column.required, columnName };
}

// biome-ignore lint/suspicious/noExplicitAny: columns of every type
type Columns = Record<string, Column<any>>;

/** One row: every field is there, an absent value is null. */
export type RowOf<T> =
  T extends Table<infer C>
    ? { -readonly [F in keyof C]: C[F] extends Column<infer V> ? V : never }
    : never;

type FieldsOf<C extends Columns> = {
  -readonly [F in keyof C]: C[F] extends Column<infer V> ? V : never;
};

/** The values of a new row: what may be absent need not be given. */
export type NewRow<T> = { [F in keyof T as null extends T[F] ? never : F]: T[F] } & {
  [F in keyof T as null extends T[F] ? F : never]?: T[F];
};

interface TableOptions<C extends Columns> {
  key: keyof C & string;
  /** The database assigns the key when the row has none, and never uses one again. */
  autoIncrement?: boolean;
  /**
   * SQL that holds when a row and the `excluded` one from elsewhere tell of the same thing. Otherwise
   * only the lasting columns keep what the other leaves open.
   */
  isSame?: string;
  lasting?: readonly (keyof C & string)[];
  /** The table whose `path` the column `mediaPath` refers to; its rows take theirs along. */
  parent?: string;
}

/** A statement, and which of its parameters are to be encrypted on their way into the file. */
export interface Statement extends SqlStatement {
  readonly protect?: readonly number[];
}

interface FieldColumn {
  field: string;
  name: string;
  kind: ColumnKind;
  required: boolean;
}

export class Table<C extends Columns> {
  readonly columns: readonly FieldColumn[];
  readonly protectedColumns: readonly FieldColumn[];
  readonly #booleans: readonly FieldColumn[];
  readonly #renamed: readonly FieldColumn[];
  readonly #protect: readonly number[];
  readonly #insert: string;
  readonly #replace: string;
  readonly #insertMissing: string = '';
  readonly #update: string;
  readonly #upserts = new Map<string, string>();
  #merge: string | null = null;

  constructor(
    readonly name: string,
    columns: C,
    readonly options: TableOptions<C>,
  ) {
    this.columns = Object.entries(columns).map(([field, { kind, required, columnName }]) => ({
      field,
      name: columnName ?? field,
      kind,
      required,
    }));
    this.protectedColumns = this.columns.filter((column) => column.kind === 'protected');
    this.#booleans = this.columns.filter((column) => column.kind === 'boolean');
    this.#renamed = this.columns.filter((column) => column.name !== column.field);
    this.#protect = this.protectedColumns.map((column) => this.columns.indexOf(column));

    // Upgraded files have the columns in another order: a statement names each one.
    const names = this.columns.map((column) => quote(column.name));
    const places = names.map((_, index) => `?${index + 1}`);
    const into = `INTO ${quote(name)} (${names.join(', ')})`;
    this.#insert = `INSERT ${into} VALUES (${places.join(', ')})`;
    this.#replace = `INSERT OR REPLACE ${into} VALUES (${places.join(', ')})`;
    if (options.parent) {
      const path = places[this.columns.findIndex((column) => column.name === 'mediaPath')];
      const inLibrary = `EXISTS (SELECT 1 FROM ${quote(options.parent)} WHERE path = ${path})`;
      const known = `EXISTS (SELECT 1 FROM ${quote(name)} WHERE mediaPath = ${path})`;
      this.#insertMissing = `INSERT ${into} SELECT ${places.join(', ')} WHERE ${inLibrary} AND NOT ${known}`;
    }
    const key = this.columns.findIndex((column) => column.field === options.key);
    const values = names.map((column, index) => `${column} = ${places[index]}`);
    this.#update = `UPDATE ${quote(name)} SET ${values.join(', ')} WHERE ${names[key]} = ${places[key]}`;
  }

  /** The statement that creates the table. */
  get schema(): string {
    const { key, autoIncrement, parent } = this.options;
    const clauses = this.columns.map(({ field, name, kind, required }) => {
      if (field === key && autoIncrement) return `${quote(name)} INTEGER PRIMARY KEY AUTOINCREMENT`;
      return `${quote(name)} ${sqlTypes[kind]}${required ? ' NOT NULL' : ''}`;
    });
    if (!autoIncrement) clauses.push(`PRIMARY KEY (${quote(key)})`);
    if (parent) {
      clauses.push(
        `FOREIGN KEY (\`mediaPath\`) REFERENCES ${quote(parent)} (\`path\`) ON UPDATE NO ACTION ON DELETE CASCADE`,
      );
    }
    return `CREATE TABLE IF NOT EXISTS ${quote(this.name)} (${clauses.join(', ')})`;
  }

  /** Fails when the key, or anything else that is unique, is there already. */
  insert(row: FieldsOf<C>): Statement {
    return this.#statement(this.#insert, row);
  }

  /**
   * Inserts the row, or writes all of it over the one with the same `unique` columns. Unlike
   * `insert or replace` this does not delete the old row, which would take along what refers to it.
   */
  save(row: FieldsOf<C>, unique: readonly (keyof C & string)[] = [this.options.key]): Statement {
    const target = unique.join();
    let sql = this.#upserts.get(target);
    if (!sql) {
      const names = this.columns.filter(({ field }) => !unique.includes(field));
      const changes = names
        .filter(({ field }) => field !== this.options.key)
        .map(({ name }) => `${quote(name)} = excluded.${quote(name)}`);
      const conflict = this.columns.filter(({ field }) => unique.includes(field));
      sql = `${this.#insert} ON CONFLICT (${conflict.map(({ name }) => quote(name)).join(', ')}) DO UPDATE SET ${changes.join(', ')}`;
      this.#upserts.set(target, sql);
    }
    return this.#statement(sql, row);
  }

  /**
   * Inserts a row from elsewhere, or writes it over the one with the same key. What it leaves open
   * stays as it is here.
   */
  merge(row: FieldsOf<C>): Statement {
    this.#merge ??= this.#mergeStatement();
    return this.#statement(this.#merge, row);
  }

  #mergeStatement(): string {
    const { key, isSame = 'TRUE', lasting = [] } = this.options;
    const changes = this.columns
      .filter(({ field }) => field !== key)
      .map(({ field, name }) => {
        const known = `coalesce(excluded.${quote(name)}, ${quote(name)})`;
        const value = lasting.includes(field)
          ? known
          : `CASE WHEN ${isSame} THEN ${known} ELSE excluded.${quote(name)} END`;
        return `${quote(name)} = ${value}`;
      });
    return `${this.#insert} ON CONFLICT (${quote(key)}) DO UPDATE SET ${changes.join(', ')}`;
  }

  /**
   * Inserts the row in place of any other with the same key or unique columns. The old row is
   * deleted, so this is only for tables that no other refers to.
   */
  replace(row: FieldsOf<C>): Statement {
    return this.#statement(this.#replace, row);
  }

  /**
   * For rows from elsewhere that belong to a library file: changes nothing when the file is not in
   * this library, or has a row in this table already.
   */
  insertMissing(row: FieldsOf<C>): Statement {
    return this.#statement(this.#insertMissing, row);
  }

  /** Changes nothing when there is a row with this key. */
  insertNew(row: FieldsOf<C>): Statement {
    return this.#statement(`${this.#insert} ON CONFLICT DO NOTHING`, row);
  }

  /** Writes every column of the row with this key; without such a row nothing happens. */
  update(row: FieldsOf<C>): Statement {
    return this.#statement(this.#update, row);
  }

  /** Turns a row of the file into the app's, in place: lists are long. */
  read(row: SqlRow): FieldsOf<C> {
    const fields = row as Record<string, unknown>;
    for (const { field } of this.#booleans) {
      const value = fields[field];
      if (value !== null) fields[field] = value !== 0;
    }
    for (const { field, name } of this.#renamed) {
      fields[field] = fields[name];
      delete fields[name];
    }
    return fields as FieldsOf<C>;
  }

  /** A row of these values; what is not given is null. */
  row(values: NewRow<FieldsOf<C>>): FieldsOf<C> {
    const given = values as Record<string, unknown>;
    const row: Record<string, unknown> = {};
    for (const { field } of this.columns) row[field] = given[field] ?? null;
    return row as FieldsOf<C>;
  }

  #statement(sql: string, row: FieldsOf<C>): Statement {
    const values = row as Record<string, SqlValue | boolean | undefined>;
    const params = this.columns.map(({ field }) => {
      const value = values[field];
      return typeof value === 'boolean' ? Number(value) : (value ?? null);
    });
    return this.#protect.length > 0 ? { sql, params, protect: this.#protect } : { sql, params };
  }
}

const sqlTypes: Record<ColumnKind, string> = {
  text: 'TEXT',
  integer: 'INTEGER',
  real: 'REAL',
  boolean: 'INTEGER',
  protected: 'TEXT',
};

function quote(name: string): string {
  return `\`${name}\``;
}
