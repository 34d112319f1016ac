import { DatabaseEngine } from '../../../host/database/engine';
import { SocketDatabaseDoor } from '../../host/database-door';

/**
 * The real database without a host: SQLite in this thread, asked through the same messages. In
 * memory, or in a folder when a test is about the file. For tests and tools.
 */
export function memoryDatabaseDoor(folder: string | null = null): SocketDatabaseDoor {
  const engine = new DatabaseEngine(folder);
  return new SocketDatabaseDoor((events) => {
    const answer = (text: string) => engine.handle(text, (data) => events.message(data));
    return {
      isOpen: true,
      send: (text) => void Promise.resolve(text).then(answer),
      close: () => engine.close(),
    };
  });
}
