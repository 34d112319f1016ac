import { host } from '../host/current';
import { LocalSource } from './local/local-source';
import type { SourceDriver } from './source-driver';

/** Every kind of source, by the type that library rows carry. A new one is a folder and a line. */
const create: Record<string, () => SourceDriver> = {
  local: () => new LocalSource(host().files),
};

const created = new Map<string, SourceDriver>();

/** The driver of a source; null for a type that is none. */
export function findSource(type: string | null | undefined): SourceDriver | null {
  if (!type || !Object.hasOwn(create, type)) return null;
  const source = created.get(type) ?? create[type]!();
  created.set(type, source);
  return source;
}

/** The same where the type is known to be one. */
export function sourceOf(type: string): SourceDriver {
  const source = findSource(type);
  if (!source) throw new Error(`No such source: ${type}`);
  return source;
}
