export interface ServerPlace {
  readonly host: string;
  /** Null: the usual one. */
  readonly port: number | null;
}

/** Reads an address as people type it: "nas", "nas:4450", "[fe80::1]:4450" or "fe80::1". */
export function readServerPlace(address: string): ServerPlace {
  const typed = address.trim();
  const [, host, port] = /^(\[.+\]|[^:]*):(\d+)$/.exec(typed) ?? [];
  const name = (host ?? typed).trim();
  return { host: name.replace(/^\[(.*)\]$/, '$1'), port: port ? Number(port) : null };
}
