import { isJsonObject, toJsonText } from './json';

/**
 * Small readers that turn decoded JSON into records. They say what is text, number, list or absent,
 * and fail with an `UnreadableError` on anything else. An absent value is null, never undefined.
 *
 *     export const accountInfo = record({ accountName: text, appUserId: text });
 *     export type AccountInfo = RecordOf<typeof accountInfo>;
 *
 * The same description writes the record back: `accountInfo.write({ appUserId: '7' })` gives every
 * key in the order of the description, absent ones as null.
 */
export type Reader<T> = (value: unknown) => T;

/** A reader that also knows the way back. `Given` is what callers may hand in. */
export interface Codec<T, Given = T> extends Reader<T> {
  write(value: Given): unknown;
}

export type RecordOf<R extends Reader<unknown>> = ReturnType<R>;

/** What a server sent cannot be read. The text names the place and the kind, never the value. */
export class UnreadableError extends Error {
  constructor(
    readonly problem: string,
    readonly place = '',
  ) {
    super(place ? `${place}: ${problem}` : problem);
    this.name = 'UnreadableError';
  }
}

export function kindOf(value: unknown): string {
  if (value === null || value === undefined) return 'null';
  if (Array.isArray(value)) return 'list';
  return typeof value === 'bigint' ? 'number' : typeof value;
}

function expected(kind: string, value: unknown): never {
  throw new UnreadableError(`${kind} expected, got ${kindOf(value)}`);
}

function isAbsent(value: unknown): value is null | undefined {
  return value === null || value === undefined;
}

export function text(value: unknown): string | null {
  if (isAbsent(value)) return null;
  return typeof value === 'string' ? value : expected('text', value);
}

/** Counts, years, times. For ids that a server may draw from 64 bits take `id`. */
export function integer(value: unknown): number | null {
  if (isAbsent(value)) return null;
  return Number.isSafeInteger(value) ? (value as number) : expected('whole number', value);
}

/** A number as long as JavaScript holds it exactly, else a `bigint`: no digit is lost. */
export type Id = number | bigint;
export function id(value: unknown): Id | null {
  return typeof value === 'bigint' ? value : integer(value);
}

export function real(value: unknown): number | null {
  if (isAbsent(value)) return null;
  if (typeof value === 'bigint') return Number(value);
  return typeof value === 'number' ? value : expected('number', value);
}

/** Any number, cut to a whole one: 245.9 is 245. */
export function truncated(value: unknown): number | null {
  const number = real(value);
  return number === null ? null : Math.trunc(number);
}

/** A number, also one written as a text; anything else counts as absent. */
export function lenientReal(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

export function flag(value: unknown): boolean | null {
  if (isAbsent(value)) return null;
  return typeof value === 'boolean' ? value : expected('boolean', value);
}

/** A text, or a whole number of any size as its digits. */
export function textOrDigits(value: unknown): string | null {
  if (typeof value === 'bigint' || Number.isSafeInteger(value)) return String(value);
  return text(value);
}

/** A whole number, any other number cut to one, or the digits of one in a text; else absent. */
export function lenientInteger(value: unknown): number | null {
  if (typeof value !== 'string') return truncated(typeof value === 'number' ? value : null);
  return /^\s*[+-]?\d+\s*$/.test(value) ? Number(value) : null;
}

/** A boolean, also one written as a text or as a whole number; anything else counts as absent. */
export function lenientFlag(value: unknown): boolean | null {
  if (typeof value === 'boolean') return value;
  if (Number.isInteger(value)) return value !== 0;
  const word = typeof value === 'string' ? value.toLowerCase() : null;
  return word === 'true' ? true : word === 'false' ? false : null;
}

/** A text, or the JSON text of any other value. */
export function lenientText(value: unknown): string | null {
  return isAbsent(value) || typeof value === 'string' ? (value ?? null) : toJsonText(value);
}

/** The value as it came. */
export function anything(value: unknown): unknown {
  return value ?? null;
}

/** For a key that this kind of answer never carries. */
export function nothing(): null {
  return null;
}

/** Fails where the other reader says null. */
export function required<T>(read: Reader<T>): Reader<NonNullable<T>> {
  return (value) => read(value) ?? expected('a value', value);
}

export function orElse<T>(read: Reader<T>, fallback: NonNullable<T>): Reader<NonNullable<T>> {
  return (value) => read(value) ?? fallback;
}

type GivenTo<R> = R extends { write(value: infer G): unknown }
  ? G
  : R extends Reader<infer T>
    ? T
    : never;

function write(reader: unknown, value: unknown): unknown {
  const codec = reader as Partial<Codec<unknown, unknown>>;
  return isAbsent(value) ? null : codec.write ? codec.write(value) : value;
}

/** Null stays null; anything else must be what the reader takes. */
export function optional<R extends Reader<unknown>>(
  read: R,
): Codec<ReturnType<R> | null, GivenTo<R> | null> {
  const reader = (value: unknown) => (isAbsent(value) ? null : (read(value) as ReturnType<R>));
  return Object.assign(reader, { write: (value: GivenTo<R> | null) => write(read, value) });
}

/** An object is read; anything else counts as absent. */
export function objectOrNothing<T>(read: Reader<T>): Reader<T | null> {
  return (value) => (isJsonObject(value) ? read(value) : null);
}

/** Null, or a list whose every element can be read. */
export function list<R extends Reader<unknown>>(
  read: R,
): Codec<ReturnType<R>[] | null, readonly GivenTo<R>[]> {
  const reader = (value: unknown) => {
    if (isAbsent(value)) return null;
    if (!Array.isArray(value)) return expected('list', value);
    return value.map((item, index) => at(`[${index}]`, () => read(item) as ReturnType<R>));
  };
  return Object.assign(reader, {
    write: (items: readonly GivenTo<R>[]) => items.map((item) => write(read, item)),
  });
}

/** Like `list`, but elements that are no objects are left out. */
export function listOfObjects<T>(read: Reader<T>): Reader<T[] | null> {
  const readAll = list(read);
  return (value) => readAll(Array.isArray(value) ? value.filter(isJsonObject) : value);
}

/** The objects of a list; anything that is no list counts as absent. */
export function objectsOrNothing<T>(read: Reader<T>): Reader<T[] | null> {
  const readAll = listOfObjects(read);
  return (value) => (Array.isArray(value) ? readAll(value) : null);
}

/** Null for what cannot be read, with a line on the console that names the kind. */
export function readableOrNothing<T>(read: Reader<T>, kind: string): Reader<T | null> {
  return (value) => {
    try {
      return read(value);
    } catch (error) {
      console.warn(`Error parsing ${kind}: ${error}`);
      return null;
    }
  };
}

/** Never fails: what cannot be read is left out, with a line on the console that names the kind. */
export function lenientList<T>(read: Reader<T>, kind = 'list item'): Reader<T[] | null> {
  return (value) => {
    if (isAbsent(value)) return null;
    if (!Array.isArray(value)) {
      console.warn(`Warning: data is not a List, got: ${kindOf(value)}`);
      return null;
    }
    return value.flatMap((item) => {
      if (!isJsonObject(item)) {
        console.warn(`Warning: Skipping non-map item in data list: ${kindOf(item)}`);
        return [];
      }
      try {
        return [read(item)];
      } catch (error) {
        console.warn(`Error parsing ${kind}: ${error}, skipping item`);
        return [];
      }
    });
  };
}

/**
 * A field that the JSON holds under another key, or under one of several: then the first that is not
 * null counts, and the field is written under its own name.
 */
interface Renamed<T> {
  readonly keys: readonly string[];
  readonly writtenAs?: string;
  readonly read: Reader<T>;
}
export function from<T>(key: string | readonly string[], read: Reader<T>): Renamed<T> {
  return typeof key === 'string' ? { keys: [key], writtenAs: key, read } : { keys: key, read };
}

type Shape = Record<string, Reader<unknown> | Renamed<unknown>>;
type ReaderIn<F> = F extends Renamed<infer T> ? Reader<T> : F;
type Fields<S extends Shape> = {
  -readonly [K in keyof S]: ReaderIn<S[K]> extends Reader<infer T> ? T : never;
};
type GivenFields<S extends Shape> = { [K in keyof S]?: GivenTo<ReaderIn<S[K]>> | null };

/** An object with these fields; keys that are not named are ignored. */
export function record<S extends Shape>(shape: S): Codec<Fields<S>, GivenFields<S>> {
  const fields = Object.entries(shape).map(([name, field]) =>
    typeof field === 'function'
      ? { name, writtenAs: name, keys: [name], read: field }
      : { name, writtenAs: name, ...field },
  );
  const reader = (value: unknown) => {
    if (!isJsonObject(value)) return expected('object', value);
    const result: Record<string, unknown> = {};
    // Pages of a server hold thousands of fields: a function for each would cost more than reading.
    let key = '';
    try {
      for (const { name, keys, read } of fields) {
        key = keys.find((candidate) => !isAbsent(value[candidate])) ?? keys[0]!;
        result[name] = read(value[key]);
      }
    } catch (error) {
      throw placed(error, key);
    }
    return result as Fields<S>;
  };
  const writer = (value: GivenFields<S>) =>
    Object.fromEntries(
      fields.map(({ name, writtenAs, read }) => [writtenAs, write(read, value[name])]),
    );
  return Object.assign(reader, { write: writer });
}

/** Puts the place in front of a reader's failure: "data.accounts[2].type: text expected, …". */
function at<T>(place: string, read: () => T): T {
  try {
    return read();
  } catch (error) {
    throw placed(error, place);
  }
}

function placed(error: unknown, place: string): unknown {
  if (!(error instanceof UnreadableError)) return error;
  const separator = error.place && !error.place.startsWith('[') ? '.' : '';
  return new UnreadableError(error.problem, place + separator + error.place);
}
