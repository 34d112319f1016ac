import { type DatabaseDoor, HostError } from '../../host/host';
import { FILE_NAME } from './connection';

/** The file itself cannot be read any more, or parts of it; asking again will not help. */
export function isDatabaseDamage(error: unknown): boolean {
  return error instanceof HostError && /^SQLITE_(CORRUPT|NOTADB)/.test(error.code);
}

/** The app begins with an empty library at its next start; the damaged file stays on the phone. */
export function beginNewDatabase(database: DatabaseDoor): Promise<void> {
  return database.setAside(FILE_NAME);
}
