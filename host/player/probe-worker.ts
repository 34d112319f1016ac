import './whole-texts';
import { parentPort } from 'node:worker_threads';
import { toWireError } from '../../src/host/wire';
import { describeVideo } from './describe-video';
import { readTracks } from './media-info';
import { openMedia } from './media-source';
import { probeMusic } from './music-probe';
import type { ProbeAnswer, ProbeJob } from './probes';

/** One file after the other; `Probes` ends this thread when one takes too long. */
parentPort!.on('message', async (job: ProbeJob) => {
  tell('begun');
  tell(
    await probe(job).then(
      (result) => ({ result }),
      (error) => ({ error: toWireError(error) }),
    ),
  );
});

function tell(answer: ProbeAnswer): void {
  parentPort!.postMessage(answer);
}

async function probe({ kind, address }: ProbeJob): Promise<unknown> {
  const source = await openMedia(address);
  try {
    return kind === 'video' ? describeVideo(await readTracks(source)) : await probeMusic(source);
  } finally {
    await source.close();
  }
}
