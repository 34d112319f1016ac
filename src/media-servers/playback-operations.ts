/*
 * Describes as data the question asked before playing and the three reports made during it. Query
 * entries with "=" are sent with that fixed value, while the bare `UserId` is filled from the
 * caller's argument. Report bodies come from the writers in `playback-reports`.
 */
import type { Operations } from '../base/http/operation';
import { withToken } from './known-headers';
import { PlaybackInfo } from './playback-info';
import { progressReport, startReport, stopReport } from './playback-reports';

/** What servers are asked and told when something plays. */
export const playbackOperations = {
  getPlaybackInfo: {
    method: 'POST',
    path: '/Items/{itemId}/PlaybackInfo',
    query: [
      'StartTimeTicks=0',
      'UserId',
      'AutoOpenLiveStream=false',
      'IsPlayback=false',
      'MaxStreamingBitrate=600000000',
    ],
    headers: withToken,
    answer: PlaybackInfo,
  },
  reportPlaybackStart: {
    method: 'POST',
    path: '/Sessions/Playing',
    body: startReport,
    headers: withToken,
    format: 'none',
    // Whatever the server replies is dropped; a report that fails shows only as a rejected
    // promise.
    answer: () => null,
  },
  reportPlaybackProgress: {
    method: 'POST',
    path: '/Sessions/Playing/Progress',
    body: progressReport,
    headers: withToken,
    format: 'none',
    answer: () => null,
  },
  reportPlaybackStopped: {
    method: 'POST',
    path: '/Sessions/Playing/Stopped',
    body: stopReport,
    headers: withToken,
    format: 'none',
    answer: () => null,
  },
} as const satisfies Operations;
