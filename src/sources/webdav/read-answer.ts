import { hurry, runGivingWay } from '../../base/give-way';
import { askThread } from '../../base/own-thread';
import { type DavResource, readMultistatus } from './multistatus';

/** Shorter answers, in bytes, are read sooner than a thread would hear of them. */
const LONG = 200_000;

const readInThread =
  typeof Worker === 'function'
    ? askThread<Uint8Array, DavResource[]>(
        () => new Worker(new URL('./multistatus-thread.ts', import.meta.url), { type: 'module' }),
      )
    : null;

/** What a server answers to PROPFIND. A long folder fills megabytes, which a thread reads. */
export async function readAnswer(xml: Uint8Array): Promise<DavResource[]> {
  const readHere = () => runGivingWay(readMultistatus(xml), hurry);
  if (!readInThread || xml.length < LONG) return readHere();
  // Whatever stopped the thread: here it is known what is wrong with the answer.
  return readInThread(xml).catch(readHere);
}
