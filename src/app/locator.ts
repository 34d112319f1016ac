/** Names a registered thing that has no class of its own: `const X = token<X>('X')`. */
export interface Token<T> {
  readonly tokenName: string;
  readonly type?: T;
}

export function token<T>(tokenName: string): Token<T> {
  return { tokenName };
}

type Key<T> = (abstract new (...args: never[]) => T) | Token<T>;

/** The one place where long-lived services are built and found again, each by its type. */
export class Locator {
  readonly #built = new Map<unknown, unknown>();
  readonly #factories = new Map<unknown, () => unknown>();

  registerSingleton<T>(key: Key<T>, service: T): void {
    this.#built.set(key, service);
  }

  /**
   * The factory runs at the first look-up; the object is kept until the key is registered again, as
   * each session does.
   */
  registerLazySingleton<T>(key: Key<T>, create: () => T): void {
    this.#built.delete(key);
    this.#factories.set(key, create);
  }

  get<T>(key: Key<T>): T {
    if (this.#built.has(key)) return this.#built.get(key) as T;
    const create = this.#factories.get(key);
    if (!create) throw new Error(`Not registered: ${nameOf(key)}`);
    const service = create();
    this.#built.set(key, service);
    return service as T;
  }
}

function nameOf(key: Key<unknown>): string {
  return 'tokenName' in key ? key.tokenName : key.name;
}

export const locator = new Locator();
