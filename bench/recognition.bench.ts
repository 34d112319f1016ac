/*
 * Generates episode file names and times how fast folders are decided upon and their names read,
 * without a browser or a host. Both parts work in steps, so measure reports two things: the median
 * duration of five rounds and the longest single step of them all. One huge folder stands beside
 * many small ones.
 */
import { EpisodeSeasonParser } from '../src/recognition/episode-season-parser';
import { TvSeriesNamingUtils } from '../src/recognition/tv-series-naming-utils';
import type { Figure } from './figure';

const ROUNDS = 5;

function episodes(title: string, count: number): string[] {
  // For i = 250 this gives S03E51; beyond season 99 the number simply gets wider, so the last of
  // 50,000 names has S500E100.
  return Array.from({ length: count }, (_, i) => {
    const season = String(1 + Math.floor(i / 100)).padStart(2, '0');
    const episode = String(1 + (i % 100)).padStart(2, '0');
    return `${title}.S${season}E${episode}.1080p.WEB-DL.H264.AAC.mkv`;
  });
}

/** Decides and reads one folder; answers the milliseconds of the longest piece. */
function recognise(folder: string, names: readonly string[]): number {
  let longest = 0;
  for (const steps of [
    TvSeriesNamingUtils.decideInSteps(folder, names),
    EpisodeSeasonParser.extractInSteps(names, 1),
  ]) {
    // Each next() runs one piece up to where it hands back control; the piece that finishes the
    // work is timed as well.
    for (let done: boolean | undefined = false; !done; ) {
      const start = performance.now();
      done = steps.next().done;
      longest = Math.max(longest, performance.now() - start);
    }
  }
  return longest;
}

function median(values: readonly number[]): number {
  // toSorted leaves the caller's array as it is; of five rounds the third smallest counts.
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}

/** The median time of a few rounds, and the longest piece of them all. */
function measure(folders: readonly string[][]): { seconds: number; longest: number } {
  const times: number[] = [];
  let longest = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const start = performance.now();
    folders.forEach((names, i) => {
      longest = Math.max(longest, recognise(`/media/folder ${i}`, names));
    });
    times.push((performance.now() - start) / 1000);
  }
  return { seconds: median(times), longest };
}

export async function run(): Promise<Figure[]> {
  const debug = console.debug;
  // The console belongs to the whole thread, so the old function returns in the finally.
  console.debug = () => {}; // one line for each decision
  try {
    const one = measure([episodes('The.Long.Road', 50_000)]);
    const many = measure(Array.from({ length: 5_000 }, (_, i) => episodes(`Show.${i}.x`, 10)));
    return [
      { name: 'recognise 50,000 names in one folder', value: one.seconds, unit: 's', limit: 0.5 },
      { name: 'its longest piece', value: one.longest, unit: 'ms', limit: 50 },
      { name: 'recognise 5,000 folders of 10', value: many.seconds, unit: 's', limit: 0.25 },
    ];
  } finally {
    console.debug = debug;
  }
}
