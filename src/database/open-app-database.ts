import { type DatabaseDoor, HostError, type Secrets, type SqlStatement } from '../host/host';
import { AppDatabase } from './app-database';
import { Connection } from './file/connection';
import { type Migration, migrations } from './file/migrations';
import { protectOldSecrets } from './file/old-secrets';
import { SCHEMA_VERSION, schemaStatements } from './file/schema';

const SET_VERSION = `PRAGMA user_version = ${SCHEMA_VERSION}`;

/**
 * Opens the app's database file: a new one gets its tables, an older one is brought up to date. All
 * of that happens in one transaction, so a file that cannot be upgraded stays as it was.
 */
export async function openAppDatabase(host: {
  database: DatabaseDoor;
  secrets: Secrets;
}): Promise<AppDatabase> {
  const connection = await Connection.open(host);
  const version = await readVersion(connection);
  if (version !== SCHEMA_VERSION) {
    const isDone = async () => (await readVersion(connection)) === SCHEMA_VERSION;
    await unlessDone(isDone, () => bringUpToDate(connection, version));
  }
  await mendOldUpgrades(connection);
  await protectOldSecrets(connection).catch((error) =>
    console.warn(`Old secrets wait for the next start: ${error}`),
  );
  return new AppDatabase(connection);
}

/** A second page that opens at the same moment may have done the work a little earlier. */
async function unlessDone(
  isDone: () => Promise<boolean>,
  work: () => Promise<unknown>,
): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (!(await isDone())) throw error;
  }
}

async function readVersion(connection: Connection): Promise<number> {
  const rows = await connection.query<{ user_version: number }>('PRAGMA user_version');
  return rows[0]!.user_version;
}

async function bringUpToDate(connection: Connection, version: number): Promise<void> {
  if (version > SCHEMA_VERSION) await connection.run(SET_VERSION);
  else if (version >= 3) await upgrade(connection, version);
  else {
    // The first two versions hold nothing that a later one could read.
    const old = version === 0 ? [] : await dropStatements(connection);
    await connection.batch([...old, ...schemaStatements, SET_VERSION].map((sql) => ({ sql })));
  }
}

async function dropStatements(connection: Connection): Promise<string[]> {
  const found = await connection.query<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY sql LIKE '%REFERENCES%' DESC",
  );
  return found.map(({ name }) => `DROP TABLE IF EXISTS \`${name.replaceAll('`', '``')}\``);
}

async function upgrade(connection: Connection, version: number): Promise<void> {
  const steps = migrations
    .filter(({ from }) => from >= version)
    .flatMap(({ steps, failure }) => steps.map((step) => ({ step, failure })));
  const statements: SqlStatement[] = [];
  const stepOfStatement: number[] = [];
  steps.forEach(({ step }, index) => {
    if (typeof step !== 'string') return;
    statements.push({ sql: step });
    stepOfStatement.push(index);
  });
  try {
    await connection.batch([...statements, { sql: SET_VERSION }]);
    report(steps);
  } catch (error) {
    if (error instanceof HostError) {
      const { statement = -1 } = (error.details ?? {}) as { statement?: number };
      const failed = stepOfStatement[statement] ?? 0;
      report(steps.slice(0, failed));
      const line = steps[failed]?.failure;
      if (line) console.log(line + error.message);
    }
    throw error;
  }
}

function report(steps: readonly { step: Migration['steps'][number] }[]): void {
  for (const { step } of steps) if (typeof step !== 'string') console.log(step.log);
}

/**
 * Files that began before version 15 never got the column for lyrics, those from before version 11
 * not the rule that an episode stands once in each list of a season. Earlier versions of the app
 * left such files at the present version, so the version does not tell.
 */
async function mendOldUpgrades(connection: Connection): Promise<void> {
  const missing = await findMissing(connection);
  const isDone = async () => (await findMissing(connection)).length === 0;
  await unlessDone(isDone, () => connection.batch(missing.map((sql) => ({ sql }))));
}

/** The statements that bring what the file lacks. */
async function findMissing(connection: Connection): Promise<string[]> {
  const [found] = await connection.query<{ lyrics: number; unique: number }>(
    "SELECT (SELECT count(*) FROM pragma_table_info('scraper_music') WHERE name = 'lyrics') AS lyrics, (SELECT count(*) FROM pragma_index_list('episode_item') WHERE \"unique\") AS \"unique\"",
  );
  const lyrics = ['ALTER TABLE scraper_music ADD COLUMN lyrics TEXT'];
  const unique = [
    'DELETE FROM episode_item WHERE id NOT IN (SELECT max(id) FROM episode_item WHERE episodeNumber IS NOT NULL GROUP BY cacheId, episodeNumber, isAvailable) AND episodeNumber IS NOT NULL',
    schemaStatements.find((sql) => sql.startsWith('CREATE UNIQUE INDEX `index_episode_item'))!,
  ];
  return [...(found!.lyrics ? [] : lyrics), ...(found!.unique ? [] : unique)];
}
