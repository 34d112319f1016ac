import { errorText } from '../base/mask-secrets';
import { host } from '../host/current';

/** Something that the user sets once, or a page remembers for him. */
export interface Preference<T> {
  /** Never fails: what is missing or cannot be read counts as never set. */
  get(): Promise<T>;
  /** As it was read or set last; null before that. For pages that open in one frame. */
  readonly last: T | null;
  set(value: T): Promise<void>;
}

interface Stored<T> {
  /** Fails for what is no such value. */
  read(stored: unknown): T;
  write(value: T): unknown;
}

/** `name` stands in the log when it cannot be read. */
export function preference<T>(
  key: string,
  name: string,
  fallback: T,
  stored: Stored<T>,
): Preference<T> {
  let last: T | null = null;
  return {
    get last() {
      return last;
    },
    async get() {
      try {
        const value = await host().preferences.get(key);
        last = value === null ? fallback : stored.read(value);
      } catch (error) {
        console.error(`加载${name}失败: ${errorText(error)}`);
        last = fallback;
      }
      return last;
    },
    set(value) {
      last = value;
      return host().preferences.set(key, stored.write(value));
    },
  };
}

const asItIs = (value: unknown) => value;

/** A switch; off until the user turns it on. */
export function onOff(key: string, name: string): Preference<boolean> {
  return preference<boolean>(key, name, false, { read: (value) => value === true, write: asItIs });
}

/** One of several values; the first until the user chooses another. */
export function oneOf<const T extends string | number>(
  key: string,
  name: string,
  values: readonly [T, ...T[]],
): Preference<T> {
  const read = (stored: unknown) => values.find((value) => value === stored) ?? values[0];
  return preference<T>(key, name, values[0], { read, write: asItIs });
}
