import type { Scope } from '../base/scope';

export interface Place {
  readonly type: string;
  /** Empty for the drives. */
  readonly connectionId: string;
}

/** What is fetched and looked for at the user's sources. It ends with the source, or his session. */
export class SourceWork {
  readonly #running = new Map<AbortController, Place>();

  constructor(session: Scope) {
    session.add(() => {
      for (const control of this.#running.keys()) control.abort();
    });
  }

  async run<T>(place: Place, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
    const control = new AbortController();
    this.#running.set(control, place);
    try {
      return await work(control.signal);
    } finally {
      this.#running.delete(control);
    }
  }

  readonly stop = (type: string, connectionId: string): void => {
    for (const [control, place] of this.#running) {
      if (place.type === type && place.connectionId === connectionId) control.abort();
    }
  };
}
