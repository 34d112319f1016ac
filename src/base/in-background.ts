/** For work that nobody waits for: a failure goes to the console, and everything else goes on. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error) => console.error(error));
}
