/**
 * Everything that the app knows of the world outside its page.
 *
 * On a phone the Android application answers, on a computer the stand-in in `host/`. `docs/host.md`
 * is the contract on the wire; these are the same things as the app's code sees them.
 */
export interface Host {
  /** A named channel for calls in both directions, e.g. "velmora_player". */
  methodChannel(name: string): MethodChannel;
  /** A named stream of events from the host, e.g. "parse_media_info". */
  eventChannel(name: string): EventChannel;

  readonly preferences: Preferences;
  readonly secrets: Secrets;
  readonly files: Files;
  readonly downloads: Downloads;
  readonly http: HttpDoor;
  readonly database: DatabaseDoor;
  readonly device: Device;
  readonly network: Network;
  readonly permissions: Permissions;
  readonly webView: WebViews;
  readonly wechat: Wechat;
  readonly app: AppWindow;
  /** Settings of the outside servers: addresses, client ids and keys (see `docs/host.md`). */
  readonly settings: Readonly<Record<string, string>>;
}

/** Ends a subscription; calling it again does nothing. */
export type Unsubscribe = () => void;

export interface MethodChannel {
  /** Answers with the host's result, or fails with a `HostError`. */
  invoke<T = unknown>(method: string, args?: unknown): Promise<T>;
  /**
   * The one handler for calls from the host; a new one replaces it, null takes it away. A handler
   * that does not know a method throws `new HostError('not_implemented')`.
   */
  setHandler(handler: ((method: string, args: unknown) => unknown) | null): void;
}

export interface EventChannel {
  listen(onEvent: (event: unknown) => void, onError?: (error: HostError) => void): Unsubscribe;
}

/** A call that was answered with an error. "not_implemented": nobody there knows the method. */
export class HostError extends Error {
  constructor(
    readonly code: string,
    message: string = code,
    readonly details: unknown = null,
  ) {
    super(message);
    this.name = 'HostError';
  }
}

/** A number that must arrive as a real one although it is whole: 2.0, not 2. */
export class Real {
  constructor(readonly value: number) {}
}

/** Key-value settings kept by the host. Values are JSON: texts, numbers, booleans, lists of texts. */
export interface Preferences {
  get<T = unknown>(key: string): Promise<T | null>;
  getMany(keys: readonly string[]): Promise<Record<string, unknown>>;
  set(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
  keys(prefix?: string): Promise<string[]>;
}

/** Small texts in the platform's key store. */
export interface Secrets {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

export interface FileEntry {
  name: string;
  path: string;
  isDirectory: boolean;
  size: number;
  /** Milliseconds since the epoch. */
  modifiedAt: number;
}

/** Files inside the folders that the host allows; anything else fails with code "forbidden". */
export interface Files {
  /** Folders of the phone: shared storage (the root that users see), the app's own, temporary. */
  folders(): Promise<{ storage: string; documents: string; temporary: string }>;
  list(path: string): Promise<FileEntry[]>;
  stat(path: string): Promise<FileEntry | null>;
  exists(path: string): Promise<boolean>;
  /** Which of these exist, in the same order: one message for many files. */
  existMany(paths: readonly string[]): Promise<boolean[]>;
  read(path: string): Promise<Uint8Array>;
  readText(path: string): Promise<string>;
  write(path: string, content: string | Uint8Array): Promise<void>;
  remove(path: string): Promise<void>;
  /** An address under which the page can show or play the file. */
  address(path: string): string;
}

export interface DownloadChange {
  /** Where the file will lie; this names the transfer. */
  path: string;
  state: 'running' | 'done' | 'failed';
  /** In bytes. */
  received: number;
  /** 0 when nobody knows. */
  total: number;
  /** Why it failed: "unreachable", "timeout", "refused" by the server, "full" phone, or another. */
  error?: string;
}

/** Large files that the host fetches by itself, also while the page is hidden or gone. */
export interface Downloads {
  /** Goes on from where an earlier transfer to this path broke off. */
  start(
    path: string,
    source: { url: string; headers?: Readonly<Record<string, string>> },
  ): Promise<void>;
  /** What has arrived is kept. */
  stop(path: string): Promise<void>;
  /** Ends the transfer and removes the file, or what there is of it. */
  remove(path: string): Promise<void>;
  running(): Promise<DownloadChange[]>;
  onChange(listener: (change: DownloadChange) => void): Unsubscribe;
}

export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | null;
  /**
   * It changes nothing at the server: when a kept connection turns out to be closed, the host sends it
   * again. Absent: so it is with GET, HEAD, OPTIONS and PROPFIND.
   */
  repeatable?: boolean;
  /** Headers for this host alone: a redirect to another one goes without them. */
  secretHeaders?: readonly string[];
  /** Milliseconds until the answer must have begun; also the limit for a pause within it. */
  timeout?: number;
  /** False: a redirect is an answer like any other. Default true. */
  followRedirects?: boolean;
  signal?: AbortSignal;
}

export interface HttpResponse {
  status: number;
  statusText: string;
  /** Names in lower case; several values of one name are joined by ", ", cookies by a line feed. */
  headers: Record<string, string>;
  body: Uint8Array;
  /** The address that answered, after redirects. */
  url: string;
}

/** Requests to other servers. Fails with `HostError` "timeout", "unreachable", "untrusted" or "cancelled". */
export interface HttpDoor {
  request(request: HttpRequest): Promise<HttpResponse>;
  /** A loopback address that fetches a picture or film with these headers, for `<img>` and players. */
  address(url: string, headers?: Record<string, string>): string;
}

export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;
export interface SqlStatement {
  sql: string;
  params?: readonly SqlValue[];
}
export interface SqlResult {
  changes: number;
  lastInsertRowid: number;
}

/** One SQLite file. Statements run in the order of the calls; nothing slips into a batch. */
export interface DatabaseDoor {
  /**
   * `setup` is SQL that each connection to the file needs: it runs now, and again when a host that
   * was started anew opens the file. Asking again for the open file runs the new `setup`.
   */
  open(fileName: string, setup?: readonly string[]): Promise<void>;
  /** Keeps the file under another name, so that the next opening begins with an empty one. */
  setAside(fileName: string): Promise<void>;
  /** `read` makes the caller's records of the rows while they arrive: a long list takes a while. */
  query<T = SqlRow>(
    sql: string,
    params?: readonly SqlValue[],
    read?: (row: SqlRow) => T,
  ): Promise<T[]>;
  run(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
  /** All statements in one transaction, or none of them. */
  batch(statements: readonly SqlStatement[]): Promise<SqlResult[]>;
}

export interface DeviceInfo {
  brand: string;
  model: string;
  /** An id of this installation; stands where the platform's build number stood. */
  id: string;
  systemVersion: string;
  sdkVersion: number;
  isPhone: boolean;
}
export interface PackageInfo {
  appName: string;
  packageName: string;
  version: string;
  buildNumber: string;
}
export interface Device {
  info(): Promise<DeviceInfo>;
  package(): Promise<PackageInfo>;
}

export type NetworkKind = 'wifi' | 'mobile' | 'ethernet' | 'vpn' | 'bluetooth' | 'other' | 'none';
export interface Network {
  kinds(): Promise<NetworkKind[]>;
  /** Whether a server takes connections at this port, found out within so many milliseconds. */
  reaches(host: string, port: number, timeout: number): Promise<boolean>;
  onChange(listener: (kinds: NetworkKind[]) => void): Unsubscribe;
}

export type PermissionName = 'storage' | 'camera' | 'microphone' | 'notification';
export type PermissionState = 'granted' | 'denied' | 'permanentlyDenied';
export interface Permissions {
  state(name: PermissionName): Promise<PermissionState>;
  request(name: PermissionName): Promise<PermissionState>;
  openSettings(): Promise<void>;
}

export type WebViewEvent =
  | { type: 'started'; url: string }
  | { type: 'finished'; url: string; title: string }
  | { type: 'error'; url: string; message: string; mainFrame: boolean };
export interface WebViewOptions {
  url: string;
  userAgent?: string;
  transparent?: boolean;
  textZoom?: number;
  /** Two fingers may make the page larger. Default false. */
  zoom?: boolean;
  /** Asked before each navigation; false keeps the page where it is. */
  allow?: (url: string) => boolean | Promise<boolean>;
  onEvent?: (event: WebViewEvent) => void;
}
export interface WebView {
  load(url: string): Promise<void>;
  reload(): Promise<void>;
  /** Runs a script in the page and answers with its result as text. */
  run(script: string): Promise<string>;
  goBack(): Promise<boolean>;
  /** Where the view lies on the page; call it again when the layout changes. */
  place(frame: { left: number; top: number; width: number; height: number }): void;
  setVisible(visible: boolean): void;
  close(): void;
}
/** Pages of other servers, on an origin of their own, laid over the app's page by the host. */
export interface WebViews {
  open(options: WebViewOptions): Promise<WebView>;
  clearData(): Promise<void>;
}

export type WechatAnswer = { errCode: number; code: string | null; state: string | null };
export interface Wechat {
  register(appId: string): Promise<boolean>;
  isInstalled(): Promise<boolean>;
  requestLogin(scope: string, state: string): Promise<boolean>;
  onAnswer(listener: (answer: WechatAnswer) => void): Unsubscribe;
}

export interface AppWindow {
  /** The back key or gesture. The host does nothing by itself. */
  onBack(listener: () => void): Unsubscribe;
  onVisibility(listener: (visible: boolean) => void): Unsubscribe;
  /** Leaves the app (on a computer: says that the window may be closed). */
  exit(): Promise<void>;
  openOutside(url: string): Promise<boolean>;
  /** Offers a text to the phone's other apps. */
  share(text: string): Promise<void>;
  /** The page tells the user of a failure; whatever covers it shows the text, too. */
  say(text: string): Promise<void>;
  /** Light signs in the status bar, for pages that are dark there; else dark ones. */
  setLightBars(light: boolean): Promise<void>;
  /** The screen lies on its side, without the system's bars; or is as usual again. */
  setWide(wide: boolean): Promise<void>;
}
