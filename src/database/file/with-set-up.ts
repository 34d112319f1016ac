import type { Connection } from './connection';

/**
 * Answers a function for questions that need something temporary, which these statements make. They
 * run when it is first asked.
 */
export function withSetUp(connection: Connection, statements: readonly string[]) {
  let ready: Promise<void> | null = null;

  return async <T>(ask: () => Promise<T>): Promise<T> => {
    ready ??= connection.setUp(statements).catch((error) => {
      ready = null;
      throw error;
    });
    const [answer] = await Promise.all([ask(), ready]);
    return answer;
  };
}
