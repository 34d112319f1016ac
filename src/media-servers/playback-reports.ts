/*
 * Turns what a player knows into the bodies of the start, progress and stop reports. All three go
 * through `bodyOf`, which changes the position to ticks and adds the fixed fields; they differ in
 * volume, event name and running time.
 */
import { ticksOf } from './ticks';

/** What plays, and where it stands; times are in milliseconds. */
export interface PlaybackReport {
  readonly itemId: string;
  readonly mediaSourceId: string;
  /** Of the answer that gave the play address. */
  readonly playSessionId: string;
  readonly position: number;
  readonly isPaused?: boolean;
  readonly isMuted?: boolean;
}
export interface StopReport extends PlaybackReport {
  readonly duration: number | null;
}
export interface ProgressReport extends StopReport {
  readonly eventName: string;
  readonly volumeLevel: number;
}

/**
 * A `PlaybackReport` has no volume, so the start is told with 100.
 */
export const startReport = { write: (report: PlaybackReport) => bodyOf(report, 100) };

export const progressReport = {
  write: (report: ProgressReport) => ({
    ...bodyOf(report, report.volumeLevel),
    EventName: report.eventName,
    ...runtime(report),
  }),
};

export const stopReport = {
  write: (report: StopReport) => ({ ...bodyOf(report), ...runtime(report) }),
};

/**
 * Without a volume, as at a stop, the key is left out, since spreading `false` adds nothing. A
 * volume of 0 is still sent.
 */
function bodyOf(report: PlaybackReport, volumeLevel?: number) {
  const { itemId, mediaSourceId, playSessionId, position } = report;
  return {
    ItemId: itemId,
    MediaSourceId: mediaSourceId,
    PositionTicks: ticksOf(position),
    IsPaused: report.isPaused ?? false,
    IsMuted: report.isMuted ?? false,
    PlayMethod: 'DirectPlay',
    ...(volumeLevel !== undefined && { VolumeLevel: volumeLevel }),
    CanSeek: true,
    QueueableMediaTypes: ['Video'],
    PlaySessionId: playSessionId,
    LiveStreamId: '',
    PlaylistIndex: 0,
    PlaylistLength: 0,
    SubtitleOffset: 0,
    PlaybackRate: 1,
  };
}

function runtime({ duration }: StopReport) {
  // An unknown duration leaves the key out; a duration of 0 is still sent.
  return duration === null ? {} : { RuntimeTicks: ticksOf(duration) };
}
