/*
 * Keeps one site's texts in memory and answers requests for them. A POST brings one change as a
 * pair of key and value, and any other method gets all entries as JSON. A running total of letters
 * grows and shrinks with the map, so the limit is checked without counting everything again.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { STORAGE_FULL, type StorageChange } from './browser/frame-storage';
import { limited } from './outside';

/** What one site may keep, in letters. */
const LARGEST = 1_000_000;

/** What a site from outside keeps for its pages; `browser/frame-storage.ts` asks for it. */
export class PageStorage {
  readonly #items = new Map<string, string>();
  #length = 0;

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (request.method !== 'POST') {
      response.setHeader('content-type', 'application/json');
      response.end(JSON.stringify([...this.#items]));
      return;
    }
    const [key, value]: StorageChange = JSON.parse(await text(limited(request)));
    // A key that is no text empties the whole store.
    const isKept = typeof key === 'string' ? this.#set(key, value) : this.#clear();
    response.writeHead(isKept ? 204 : STORAGE_FULL).end();
  }

  /** False when there is no room for it. */
  #set(key: string, value: unknown): boolean {
    // A value that is no text removes the item.
    const kept = typeof value === 'string' ? value : null;
    // The old entry is taken off before the new one is added: with only "ab" = "xyz" stored,
    // setting "ab" to "x" gives 5 - 5 + 3 = 3.
    const length = this.#length - lengthOf(key, this.#items.get(key)) + lengthOf(key, kept);
    // Nothing has changed yet, so a refused change leaves the old value in place.
    if (length > LARGEST) return false;
    this.#length = length;
    if (kept === null) this.#items.delete(key);
    else this.#items.set(key, kept);
    return true;
  }

  #clear(): true {
    this.#items.clear();
    this.#length = 0;
    return true;
  }
}

function lengthOf(key: string, value: string | null | undefined): number {
  return typeof value === 'string' ? key.length + value.length : 0;
}
