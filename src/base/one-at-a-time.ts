/** Work of one name waits for its turn, in all tabs of a browser. */
export function oneAtATime<T>(name: string, work: () => Promise<T>): Promise<T> {
  // Only browsers have locks; tests and tools have no second page.
  const locks = globalThis.navigator?.locks;
  return locks ? (locks.request(name, work) as Promise<T>) : work();
}
