/*
 * Puts a complete repository together for tests: a database, a context and a backend that does
 * nothing. openMemoryDatabase makes a new empty database and hands it to repositoryOver, which
 * also serves for a database that is already open. Whatever the operations fire or log ends up in
 * two arrays that the caller can look at.
 */
import { MemoryHost } from '../../host/memory-host';
import type { AppDatabase } from '../app-database';
import type { DatabaseContext } from '../database-context';
import { createDatabaseRepository, type DatabaseRepository } from '../database-repository';
import { openAppDatabase } from '../open-app-database';
import type { BackendMirror } from '../user/backend-mirror';
import { memoryDatabaseDoor } from './memory-database-door';

export interface MemoryDatabase {
  database: AppDatabase;
  repository: DatabaseRepository;
  context: DatabaseContext;
  /** What the operations fired and logged, in order. */
  events: object[];
  lines: string[];
}

/** An empty database in memory with the whole repository over it; for tests and tools. */
export async function openMemoryDatabase(
  overrides: Partial<DatabaseContext> = {},
): Promise<MemoryDatabase> {
  // Each call makes an engine of its own, so tests do not see each other's rows.
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  return repositoryOver(await openAppDatabase(host), overrides);
}

/** The repository over any open database. */
export function repositoryOver(
  database: AppDatabase,
  overrides: Partial<DatabaseContext> = {},
): MemoryDatabase {
  const events: object[] = [];
  const lines: string[] = [];
  // The overrides come last and win. With a `fire` or `log` of the caller's own, the matching
  // array here stays empty.
  const context: DatabaseContext = {
    database,
    now: Date.now,
    fire: (event) => void events.push(event),
    log: (line) => void lines.push(line),
    mirror: silentMirror,
    ...overrides,
  };
  const repository = createDatabaseRepository(context);
  // The database is read from the context, since an override may have replaced the one passed in.
  return { database: context.database, repository, context, events, lines };
}

/** A backend that takes every change without a word. */
export const silentMirror: BackendMirror = {
  deleteMediaHistory: async () => {},
  deleteMusicHistory: async () => {},
  deleteMediaFavorite: async () => {},
  deleteMusicFavorite: async () => {},
  saveOrUpdateMediaFavorite: async () => {},
  saveOrUpdateMediaHistory: async () => {},
  // Reports success, unlike its silent neighbours, because this call has an answer.
  deleteScraperResults: async () => true,
  saveOrUpdateMusicHistory: async () => {},
  saveOrUpdateMusicFavorite: async () => {},
  deleteResourceLibraryAccount: async () => {},
  deleteResourceLibraryAccountByType: async () => {},
  reportChosenFolders: async () => {},
  // An empty map: the backend knows of nothing played.
  lastPlayed: async () => new Map(),
  updateScraperResults: async () => null,
};
