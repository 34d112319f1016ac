/*
 * Keeps a whole host in memory: preferences, secrets, files and network state sit in maps and
 * fields that a test can read or change at any moment. What the app invokes goes to one table of
 * handlers, what the app has registered itself sits in a second one that `call` reaches, and
 * events run from `emit` to the listeners of a channel. The facilities are built over this
 * object's own channels, so their calls end in the handlers that the constructor has registered,
 * unless a test replaces them through `handle`.
 */
import { notImplemented } from './call-link';
import { channelFacilities } from './facilities';
import {
  type DatabaseDoor,
  type FileEntry,
  type Files,
  type Host,
  HostError,
  type HttpRequest,
  type HttpResponse,
  type MethodChannel,
  type NetworkKind,
  type PermissionName,
  type PermissionState,
} from './host';
import { webViews } from './web-views';

type Handler = (method: string, args: unknown) => unknown;

export interface MemoryHostOptions {
  settings?: Record<string, string>;
  preferences?: Record<string, unknown>;
  secrets?: Record<string, string>;
  /** Contents by full path, e.g. { '/storage/a.mp4': 'x' }; folders follow from them. */
  files?: Record<string, string | Uint8Array>;
  /** Answers requests to other servers; without it they fail with "unreachable". */
  http?: (request: HttpRequest) => Partial<HttpResponse> | Promise<Partial<HttpResponse>>;
  database?: DatabaseDoor;
}

/** A host for tests, in memory, with handles for what the real one does by itself. */
export class MemoryHost implements Host {
  /**
   * A copy of the option's entries, shared with the channel handler: what a test sets here is what
   * the app's next `get` finds.
   */
  readonly preferenceValues: Map<string, unknown>;
  readonly secretValues: Map<string, string>;
  /**
   * Keyed by full path and holding files only; `files` works on this same map, so changes show on
   * both sides at once.
   */
  readonly fileContents: Map<string, Uint8Array>;
  /**
   * Filled before a request is answered, so failed and cancelled ones are listed too.
   */
  readonly requests: HttpRequest[] = [];
  networkKinds: NetworkKind[] = ['wifi'];
  /** Servers that take connections, e.g. "nas:445". */
  readonly openPorts = new Set<string>();
  /**
   * A permission without an entry counts as granted.
   */
  permissionStates: Partial<Record<PermissionName, PermissionState>> = {};

  readonly files: Files;
  readonly settings: Record<string, string>;
  readonly database: DatabaseDoor;
  /**
   * One handler for a whole channel, not for a method; setting another replaces it.
   */
  readonly #hostSide = new Map<string, Handler>();
  readonly #appSide = new Map<string, Handler>();
  readonly #listeners = new Map<string, Set<(event: unknown) => void>>();

  constructor(private readonly options: MemoryHostOptions = {}) {
    this.settings = options.settings ?? {};
    this.preferenceValues = new Map(Object.entries(options.preferences ?? {}));
    this.secretValues = new Map(Object.entries(options.secrets ?? {}));
    this.fileContents = new Map(
      Object.entries(options.files ?? {}).map(([path, content]) => [path, toBytes(content)]),
    );
    this.files = memoryFiles(this.fileContents);
    this.database = options.database ?? closedDatabase();
    // Handlers come before the facilities, so that a call finds its answer from the moment the
    // facilities exist.
    this.#answerFacilities();
    const events = {
      onBack: (listener: () => void) => this.eventChannel('back').listen(listener),
      onVisibility: (listener: (visible: boolean) => void) =>
        this.eventChannel('visibility').listen((event) => listener(event === true)),
    };
    // Puts the facilities on the instance at run time, which the type checker can't follow; the
    // `declare` lines below give them their types.
    Object.assign(this, channelFacilities(this, events), { webView: webViews(this) });
  }

  declare readonly preferences: Host['preferences'];
  declare readonly secrets: Host['secrets'];
  declare readonly device: Host['device'];
  declare readonly network: Host['network'];
  declare readonly permissions: Host['permissions'];
  declare readonly downloads: Host['downloads'];
  declare readonly wechat: Host['wechat'];
  declare readonly app: Host['app'];
  declare readonly webView: Host['webView'];

  methodChannel(name: string): MethodChannel {
    return {
      // The handler is looked up at each call, so a test may replace it after the app has taken
      // its channel. Being async, a missing handler becomes a rejection instead of a throw, and
      // undefined arrives as null.
      invoke: async <T>(method: string, args: unknown = null) => {
        const handler = this.#hostSide.get(name);
        if (!handler) throw notImplemented(method);
        return ((await handler(method, args)) ?? null) as T;
      },
      setHandler: (handler) => {
        if (handler) this.#appSide.set(name, handler);
        else this.#appSide.delete(name);
      },
    };
  }

  eventChannel(name: string) {
    return {
      listen: (onEvent: (event: unknown) => void) => {
        // The set stays when its last listener leaves. It holds a function once, so listening
        // twice with the same one still gives one call for an event.
        const listeners = this.#listeners.get(name) ?? new Set();
        this.#listeners.set(name, listeners.add(onEvent));
        return () => void listeners.delete(onEvent);
      },
    };
  }

  /** Answers the app's calls on a channel, as the host would. */
  handle(channel: string, handler: Handler): void {
    // Also replaces the built-in answers: a test that handles 'host.preferences' takes over all
    // methods of that channel.
    this.#hostSide.set(channel, handler);
  }

  /** Calls the app's handler, as the host would. */
  async call(channel: string, method: string, args: unknown = null): Promise<unknown> {
    const handler = this.#appSide.get(channel);
    if (!handler) throw notImplemented(method);
    return (await handler(method, args)) ?? null;
  }

  emit(channel: string, event: unknown): void {
    // Goes over a copy, so listeners may come and go while the event is handed out; one removed
    // during the round is still called. A listener that throws keeps the rest from hearing the
    // event.
    for (const listener of [...(this.#listeners.get(channel) ?? [])]) listener(event);
  }

  pressBack(): void {
    this.emit('back', null);
  }

  setVisible(visible: boolean): void {
    this.emit('visibility', visible);
  }

  readonly http: Host['http'] = {
    request: async (request) => {
      this.requests.push(request);
      if (!this.options.http) throw new HostError('unreachable', `No answer for ${request.url}`);
      const answer = await this.options.http(request);
      // The signal is looked at only once the answer is there, so an abort during the wait turns
      // even a good answer into a cancellation.
      if (request.signal?.aborted) throw new HostError('cancelled');
      // The test's answer is spread last and needs to name only what matters: { status: 404 }
      // gives a 404 with an empty body and the request's own url.
      return {
        status: 200,
        statusText: '',
        headers: {},
        body: new Uint8Array(),
        url: request.url,
        ...answer,
      };
    },
    address: (url) => url,
  };

  #answerFacilities(): void {
    // Log lines are accepted and dropped; an unknown method fails, so that a misspelt one shows up
    // in a test.
    this.handle('velmora_player', (method) => {
      if (!['logd', 'loge', 'clearLog'].includes(method)) throw notImplemented(method);
    });
    this.handle('host.preferences', (method, args) =>
      keyValues(this.preferenceValues, method, args),
    );
    // Here `get` takes a single key and gives the bare value, while preferences take a list of
    // keys and give an object. The other methods are the same for both.
    this.handle('host.secrets', (method, args) => {
      const { key } = args as { key: string };
      if (method === 'get') return this.secretValues.get(key);
      return keyValues(this.secretValues, method, args);
    });
    this.handle('host.device', (method) => (method === 'info' ? deviceInfo : packageInfo));
    this.handle('host.network', (method, args) => {
      if (method === 'kinds') return this.networkKinds;
      // Host 'nas' with port 445 is open when the set holds "nas:445".
      const { host, port } = args as { host: string; port: number };
      return this.openPorts.has(`${host}:${port}`);
    });
    this.handle('host.permissions', (_method, args) => {
      return this.permissionStates[(args as { name: PermissionName }).name] ?? 'granted';
    });
    this.handle('host.downloads', (method, args) => {
      if (method === 'running') return [];
      // Removes the file from the same map that `files` uses, with all that lies below the path.
      return method === 'remove' ? this.files.remove((args as { path: string }).path) : null;
    });
    this.handle('host.wechat', () => true);
    this.handle('host.app', () => true);
    this.handle('host.web_view', () => null);
  }
}

const deviceInfo = {
  brand: 'Test',
  model: 'Test phone',
  id: 'test-installation',
  systemVersion: '14',
  sdkVersion: 34,
  isPhone: true,
};
const packageInfo = {
  appName: 'Test',
  packageName: 'test.app',
  version: '1.0.0',
  buildNumber: '1',
};

/**
 * Which of the arguments are present depends on the method, so each branch reads only its own. Any
 * method besides get, keys and set deletes the key.
 */
function keyValues<T>(values: Map<string, T>, method: string, args: unknown): unknown {
  const { key, keys, value, prefix } = args as {
    key: string;
    keys: string[];
    value: T;
    prefix: string;
  };
  // A key without a value still appears in the answer, as undefined.
  if (method === 'get') return Object.fromEntries(keys.map((each) => [each, values.get(each)]));
  if (method === 'keys') return [...values.keys()].filter((each) => each.startsWith(prefix));
  // Real values travel as JSON; a shared object would hide a state that forgets to save.
  if (method === 'set') values.set(key, structuredClone(value));
  else values.delete(key);
  return null;
}

function memoryFiles(contents: Map<string, Uint8Array>): Files {
  function stat(path: string): FileEntry | null {
    const content = contents.get(path);
    // A folder exists only while some file lies below it. The slash in the test keeps
    // '/storage/ab' from making '/storage/a' a folder. An empty file is still a file, since a byte
    // array of length 0 is truthy.
    const isDirectory = !content && [...contents.keys()].some((key) => key.startsWith(`${path}/`));
    if (!content && !isDirectory) return null;
    const name = path.slice(path.lastIndexOf('/') + 1);
    return { name, path, isDirectory, size: content?.length ?? 0, modifiedAt: 0 };
  }
  // Folders count as missing here too. The caller gets the stored array itself, not a copy.
  function read(path: string): Uint8Array {
    const content = contents.get(path);
    if (!content) throw new HostError('missing', path);
    return content;
  }
  return {
    folders: async () => ({
      storage: '/storage',
      documents: '/documents',
      temporary: '/temporary',
    }),
    list: async (path) => {
      const inside = [...contents.keys()].filter((key) => key.startsWith(`${path}/`));
      // With '/storage/a.mp4', '/storage/show/1.mp4' and '/storage/show/2.mp4', listing '/storage'
      // gives 'a.mp4' and 'show', the set joining the two below the same folder. An unknown folder
      // gives an empty list, not an error.
      const names = new Set(inside.map((key) => key.slice(path.length + 1).split('/')[0]));
      return [...names].flatMap((name) => stat(`${path}/${name}`) ?? []);
    },
    stat: async (path) => stat(path),
    exists: async (path) => stat(path) !== null,
    existMany: async (paths) => paths.map((path) => stat(path) !== null),
    read: async (path) => read(path),
    readText: async (path) => new TextDecoder().decode(read(path)),
    write: async (path, content) => void contents.set(path, toBytes(content)),
    remove: async (path) => {
      for (const key of [...contents.keys()]) {
        if (key === path || key.startsWith(`${path}/`)) contents.delete(key);
      }
    },
    address: (path) => `/files${path}`,
  };
}

function toBytes(content: string | Uint8Array): Uint8Array {
  return typeof content === 'string' ? new TextEncoder().encode(content) : content;
}

/**
 * Each call makes its own rejection, so a test that never touches the database notices nothing.
 */
function closedDatabase(): DatabaseDoor {
  const refuse = () => Promise.reject(new HostError('not_implemented', 'No database in this test'));
  return { open: refuse, setAside: refuse, query: refuse, run: refuse, batch: refuse };
}
