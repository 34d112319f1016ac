/*
 * Builds typed facilities from named host channels, so that callers need not know channel or
 * method names. Each function wraps its arguments in a named object, invokes a method and returns
 * the channel's promise, so failures reach the caller unchanged. Facilities that report changes
 * use a second, event channel beside the one for calls. Nothing is cached here: each request goes
 * to the host.
 */
import type {
  AppWindow,
  Device,
  Downloads,
  EventChannel,
  MethodChannel,
  Network,
  Permissions,
  Preferences,
  Secrets,
  Wechat,
} from './host';

/** What facilities are built on: the channels of any host. */
export interface ChannelSource {
  methodChannel(name: string): MethodChannel;
  eventChannel(name: string): EventChannel;
}

/** The phone's facilities that are plain calls on the host's own channels. */
export function channelFacilities(
  channels: ChannelSource,
  pageEvents: Pick<AppWindow, 'onBack' | 'onVisibility'>,
) {
  // The window is put together from two parts: calls go over the host.app channel, while the back
  // and visibility events are supplied by the caller.
  return {
    preferences: preferences(channels.methodChannel('host.preferences')),
    secrets: secrets(channels.methodChannel('host.secrets')),
    device: device(channels.methodChannel('host.device')),
    network: network(channels),
    downloads: downloads(channels),
    permissions: permissions(channels.methodChannel('host.permissions')),
    wechat: wechat(channels),
    app: { ...appWindow(channels.methodChannel('host.app')), ...pageEvents },
  };
}

function preferences(channel: MethodChannel): Preferences {
  return {
    // Uses the same host method as getMany, with a list of one key. A key absent from the answer
    // becomes null, whereas stored values such as false, 0 or an empty text come back as they are.
    get: async <T>(key: string) => {
      const values = await channel.invoke<Record<string, T>>('get', { keys: [key] });
      return values[key] ?? null;
    },
    getMany: (keys) => channel.invoke('get', { keys }),
    set: (key, value) => channel.invoke('set', { key, value }),
    remove: (key) => channel.invoke('remove', { key }),
    // Without an argument the prefix is an empty text, so the host receives a text in either case.
    keys: (prefix = '') => channel.invoke('keys', { prefix }),
  };
}

function secrets(channel: MethodChannel): Secrets {
  return {
    get: (key) => channel.invoke('get', { key }),
    set: (key, value) => channel.invoke('set', { key, value }),
    remove: (key) => channel.invoke('remove', { key }),
  };
}

function device(channel: MethodChannel): Device {
  return { info: () => channel.invoke('info'), package: () => channel.invoke('package') };
}

/**
 * The channel names are half of an agreement with the host: a name changed here must change there
 * too.
 */
function network(channels: ChannelSource): Network {
  const channel = channels.methodChannel('host.network');
  const changes = channels.eventChannel('host.network/changes');
  return {
    kinds: () => channel.invoke('kinds'),
    reaches: (host, port, timeout) => channel.invoke('reaches', { host, port, timeout }),
    // The cast only satisfies the type checker; the event's shape is not examined at run time. The
    // result of listen is passed on, so the caller can end its subscription with it.
    onChange: (listener) => changes.listen((event) => listener(event as never)),
  };
}

function downloads(channels: ChannelSource): Downloads {
  const channel = channels.methodChannel('host.downloads');
  const changes = channels.eventChannel('host.downloads/changes');
  return {
    // Headers that were left out are sent as an empty object, so the message has the same three
    // fields each time.
    start: (path, { url, headers = {} }) => channel.invoke('start', { path, url, headers }),
    stop: (path) => channel.invoke('stop', { path }),
    remove: (path) => channel.invoke('remove', { path }),
    running: () => channel.invoke('running'),
    onChange: (listener) => changes.listen((event) => listener(event as never)),
  };
}

function permissions(channel: MethodChannel): Permissions {
  return {
    state: (name) => channel.invoke('state', { name }),
    request: (name) => channel.invoke('request', { name }),
    openSettings: () => channel.invoke('openSettings'),
  };
}

/**
 * A login takes both channels: requestLogin's promise yields only a boolean, while the code and
 * state arrive later through onAnswer. Listen before requesting, so that the answer finds a
 * listener.
 */
function wechat(channels: ChannelSource): Wechat {
  const channel = channels.methodChannel('host.wechat');
  const answers = channels.eventChannel('host.wechat/answers');
  return {
    register: (appId) => channel.invoke('register', { appId }),
    isInstalled: () => channel.invoke('isInstalled'),
    requestLogin: (scope, state) => channel.invoke('requestLogin', { scope, state }),
    onAnswer: (listener) => answers.listen((event) => listener(event as never)),
  };
}

/**
 * The return type leaves out onBack and onVisibility, which this channel does not provide; the
 * spread in channelFacilities completes the AppWindow.
 */
function appWindow(
  channel: MethodChannel,
): Pick<AppWindow, 'exit' | 'openOutside' | 'share' | 'say' | 'setLightBars' | 'setWide'> {
  return {
    exit: () => channel.invoke('exit'),
    openOutside: (url) => channel.invoke('openOutside', { url }),
    share: (text) => channel.invoke('share', { text }),
    say: (text) => channel.invoke('say', { text }),
    setLightBars: (light) => channel.invoke('setLightBars', { light }),
    setWide: (wide) => channel.invoke('setWide', { wide }),
  };
}
