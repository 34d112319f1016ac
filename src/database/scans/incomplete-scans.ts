import { KeptValue } from '../../app/kept-value';

/** By task id: the connection that was scanned; empty where a source has none. */
type Scans = Readonly<Record<string, string>>;

const scans = new KeptValue<Scans>('incomplete_scans', {});

/** Scans that have not looked through all of what was chosen: a source went away, or the app ended. */
export const IncompleteScans = {
  begin: (taskId: string, connectionId: string) =>
    scans.change((known) => ({ ...known, [taskId]: connectionId })),
  end: (taskId: string) =>
    scans.change(({ [taskId]: connectionId, ...others }) =>
      connectionId === undefined ? null : others,
    ),
  /** Null: nothing is left to look through. */
  connectionOf: async (taskId: string): Promise<string | null> =>
    (await scans.get())[taskId] ?? null,
  forgetAll: () => scans.clear(),
};
