export type StorageKind = 'localStorage' | 'sessionStorage';
/** An item that is new, changed or, with null, gone; without a key all are gone. */
export type StorageChange = readonly [key: string | null, value: string | null];

export const storagePath = '/__host_storage';
/** Answered when a site keeps too much. */
export const STORAGE_FULL = 507;

/**
 * Browsers refuse storage to a page in a frame of another site, so the host keeps it. Pages want it at
 * once: each question waits for its answer.
 */
export function giveStorage(kind: StorageKind): void {
  const address = `${storagePath}?${kind}`;
  // Pages put steps of their own around requests, and keep things in the middle of them.
  const { open, send } = XMLHttpRequest.prototype;
  let known: Map<string, string> | null = null;

  function ask(method: string, body?: string): XMLHttpRequest {
    const request = new XMLHttpRequest();
    open.call(request, method, address, false);
    send.call(request, body);
    return request;
  }

  function items(): Map<string, string> {
    if (known) return known;
    const { status, responseText } = ask('GET');
    known = new Map(status === 200 ? JSON.parse(responseText) : []);
    return known;
  }

  function change(...[key, value]: StorageChange): void {
    const body = JSON.stringify([key, value] satisfies StorageChange);
    if (tell(body) === STORAGE_FULL) throw new DOMException('Too much', 'QuotaExceededError');
    if (key === null) items().clear();
    else if (value === null) items().delete(key);
    else items().set(key, value);
  }

  function tell(body: string): number {
    try {
      return ask('POST', body).status;
    } catch {
      // A page that is being left may not wait.
      navigator.sendBeacon(address, body);
      return 0;
    }
  }

  const methods: Record<string | symbol, unknown> = {
    getItem: (key: unknown) => items().get(String(key)) ?? null,
    setItem: (key: unknown, value: unknown) => change(String(key), String(value)),
    removeItem: (key: unknown) => change(String(key), null),
    clear: () => change(null, null),
    key: (index: number) => [...items().keys()][index] ?? null,
  };
  // Items are properties, too.
  const storage = new Proxy({} as Record<string, unknown>, {
    get: (_, name) =>
      name === 'length' ? items().size : (methods[name] ?? items().get(String(name))),
    has: (_, name) => name in methods || items().has(String(name)),
    ownKeys: () => [...items().keys()],
    getOwnPropertyDescriptor(_, name) {
      const value = items().get(String(name));
      if (value === undefined) return undefined;
      return { value, configurable: true, enumerable: true, writable: true };
    },
    set(_, name, value) {
      change(String(name), String(value));
      return true;
    },
    deleteProperty(_, name) {
      change(String(name), null);
      return true;
    },
  });
  Object.defineProperty(window, kind, { value: storage, configurable: true, enumerable: true });
}
