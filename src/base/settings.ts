import { host } from '../host/current';

/** A setting of the outside servers by its name, e.g. "mediaApiAddress" (see `docs/host.md`). */
export function setting(name: string): string {
  const value = host().settings[name];
  if (value === undefined) throw new Error(`The host has no setting "${name}"`);
  return value;
}
