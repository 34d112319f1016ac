import { errorText, maskSecrets } from './mask-secrets';

/** For work that nobody waits for: a failure goes to the console, and everything else goes on. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error) => {
    const place = error instanceof Error && error.stack;
    console.error(place ? maskSecrets(place) : errorText(error));
  });
}
