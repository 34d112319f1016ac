/*
 * Plays the phone for the app: questions about the device, its network, permissions and disk are
 * answered mostly from a few values held here. The handlers and the returned controls share those
 * values, so what a test changes shows in the next answer. A change of network is also sent out as
 * an event, while a changed permission is noticed when the app next asks. The installation id is
 * kept in a file and so outlasts the process.
 */
import { randomUUID } from 'node:crypto';
import { statfs } from 'node:fs/promises';
import { connect } from 'node:net';
import { release } from 'node:os';
import { join } from 'node:path';
import { notImplemented } from '../src/host/call-link';
import {
  type DeviceInfo,
  type NetworkKind,
  type PackageInfo,
  type PermissionName,
  type PermissionState,
  Real,
} from '../src/host/host';
import type { HostServer } from './service';
import { readIfThere, writeWhole } from './small-file';

/** What a phone's user changes in its settings; here tests do. */
export interface DeviceControls {
  setNetwork(kinds: NetworkKind[]): void;
  /** Only a network that costs money is there. */
  isMetered(): boolean;
  /**
   * The very object that the handler reads: assigning to one name is enough, and no event follows.
   */
  permissions: Record<PermissionName, PermissionState>;
  /** What is installed. */
  package: PackageInfo;
}

export function serveDevice(server: HostServer): DeviceControls {
  const info: DeviceInfo = {
    brand: 'Computer',
    model: 'Stand-in phone',
    id: installationId(join(server.dataFolder, 'installation-id')),
    systemVersion: release(),
    sdkVersion: 34,
    isPhone: true,
  };
  const packageInfo: PackageInfo = {
    appName: 'Quorin维莫拉',
    packageName: 'app.standin.phone',
    version: '1.0.0',
    buildNumber: '1',
  };
  // Replaced as a whole by `setNetwork`; the handlers read the variable at each call and so see
  // the new list.
  let network: NetworkKind[] = ['wifi'];
  const permissions: DeviceControls['permissions'] = {
    storage: 'granted',
    camera: 'granted',
    microphone: 'granted',
    notification: 'granted',
  };

  server.handle('host.device', (method) => {
    if (method === 'info') return info;
    if (method === 'package') return packageInfo;
    throw notImplemented(method);
  });
  server.handle('host.network', (method, args) => {
    if (method === 'kinds') return network;
    if (method === 'reaches') return takesConnections(args as TcpPlace);
    throw notImplemented(method);
  });
  server.handle('zel_device', (method) => {
    if (method === 'isWifiConnected') return network.includes('wifi');
    throw notImplemented(method);
  });
  // `request` answers just as `state` does: no dialog opens and asking grants nothing, so a test
  // sets the outcome beforehand.
  server.handle('host.permissions', (method, args) => {
    if (method === 'openSettings') return null;
    if (method !== 'state' && method !== 'request') throw notImplemented(method);
    return permissions[(args as { name: PermissionName }).name];
  });
  server.handle('velmora_player', (method) => {
    if (method === 'getFreeDiskSpace') return megabytes(server.storageFolder, 'bavail');
    if (method === 'getTotalDiskSpace') return megabytes(server.storageFolder, 'blocks');
    if (method === 'getLibVersion') return packageInfo.version;
    if (method === 'start_onekey_login') return server.settings.oneClickLoginToken || null;
    throw notImplemented(method);
  });

  return {
    permissions,
    // One free kind is enough: wifi beside a paid network gives false.
    isMetered: () => !network.some((kind) => kind === 'wifi' || kind === 'ethernet'),
    package: packageInfo,
    // The list is replaced before the event goes out, so whoever asks for `kinds` on hearing it
    // gets the new one.
    setNetwork(kinds) {
      network = kinds;
      server.emit('host.network/changes', kinds);
    },
  };
}

interface TcpPlace {
  host: string;
  port: number;
  timeout: number;
}

/**
 * Resolves to false on an error or when `timeout` milliseconds have passed, and does not reject
 * for an unreachable place.
 */
function takesConnections({ host, port, timeout }: TcpPlace): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ host, port });
    const timer = setTimeout(() => finish(false), timeout);
    const finish = (isOpen: boolean) => {
      clearTimeout(timer);
      socket.destroy();
      resolve(isOpen);
    };
    socket.on('connect', () => finish(true)).on('error', () => finish(false));
  });
}

/**
 * An empty file counts as no id: a new one is then made and written.
 */
function installationId(file: string): string {
  const known = String(readIfThere(file) ?? '');
  if (known) return known;
  const id = randomUUID();
  writeWhole(file, id);
  return id;
}

/**
 * With 262144 blocks of 4096 bytes the result is 1024. `bavail` leaves out blocks reserved for the
 * superuser, so it can be less than all that is free.
 */
async function megabytes(folder: string, count: 'bavail' | 'blocks'): Promise<Real> {
  const disk = await statfs(folder);
  return new Real((disk[count] * disk.bsize) / 1024 / 1024);
}
