import type { Host } from './host';

let current: Host | null = null;

/** Set once at start, before anything else runs; tests set a host in memory. */
export function setHost(host: Host): void {
  current = host;
}

export function host(): Host {
  if (!current) throw new Error('The host is not connected yet');
  return current;
}
