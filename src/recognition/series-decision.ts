/*
 * Decides from the names alone whether the videos of one folder form a series, and gives a reason
 * with each answer. Cheap refusals on the raw names come first, then the names are cleaned and the
 * stronger evidence is weighed. Runs of numbers are the last resort. The work is done in
 * generators, so the caller that drives them can pause between steps.
 */
import { lastSegment } from '../base/paths';
import { mapInSteps, type Steps } from '../base/steps';
import { filterUselessTags } from './name-cleaning';
import { areNamesAlike } from './name-similarity';
import {
  allNumbers,
  hasConsecutiveNumbers,
  hasMovieCharacteristics,
  hasStrongSeriesPattern,
  isMovieYearFiles,
  isSeriesNaming,
  isTVSeriesFolder,
} from './series-evidence';

const FILM_COLLECTIONS = ['电影系列', '电影合集'];

type SeriesDecision = { isSeries: boolean; reason: string };

function areDiscImages(names: readonly string[]): boolean {
  return names.every((name) => {
    const lower = name.toLowerCase();
    return lower.endsWith('.iso') && (lower.includes('disk') || lower.includes('disc'));
  });
}

function longestRun(ascending: readonly number[]): number {
  let longest = 0;
  let run = 0;
  ascending.forEach((value, i) => {
    // At index 0 the predecessor is undefined, so the run starts at 1. A gap or a repeated value
    // starts it again: 1, 2, 3, 5 gives 3.
    run = value - 1 === ascending[i - 1] ? run + 1 : 1;
    longest = Math.max(longest, run);
  });
  return longest;
}

/** Numbers that run through at least four names which look alike apart from them. */
function* byConsecutiveNumbers(names: readonly string[]): Steps<SeriesDecision> {
  const reason = 'numbers running through like names';
  const numbers = yield* allNumbers(names);
  const run = numbers.length === 0 ? 0 : longestRun(numbers) / numbers.length;
  // With 1, 2, 3, 5 the run is 3 / 4 = 0.75 and passes. The costly comparison of names stands
  // last, so it runs only when both cheap tests hold.
  const isSeries = run > 0.7 && names.length >= 4 && (yield* areNamesAlike(names));
  return { isSeries, reason };
}

/** In a folder that speaks of series these two tests decide alone. */
function* inSeriesFolder(cleaned: readonly string[]): Steps<SeriesDecision> {
  const isSeries =
    (yield* hasConsecutiveNumbers(cleaned)) || (yield* hasStrongSeriesPattern(cleaned));
  return { isSeries, reason: 'a folder of series' };
}

/**
 * Whether the videos lying directly in a folder are the episodes of one series. The tests run in
 * a fixed order and the first that answers ends it.
 */
export function* decideSeries(
  folderPath: string,
  videoNames: readonly string[],
): Steps<SeriesDecision> {
  const folderName = lastSegment(folderPath);
  if (videoNames.length < 2) return { isSeries: false, reason: 'a single video' };
  if (FILM_COLLECTIONS.some((words) => folderName.includes(words))) {
    return { isSeries: false, reason: 'a collection of films' };
  }
  // Needs the raw names, because cleaning removes the years.
  if (isMovieYearFiles(videoNames)) return { isSeries: false, reason: 'films of several years' };
  yield;

  const cleaned = (yield* mapInSteps(videoNames, filterUselessTags)).filter((name) => name !== '');
  if (cleaned.length === 0) {
    // 'Disc1.iso' cleans to nothing, so disc images are judged by their raw names.
    return videoNames.length >= 4 && areDiscImages(videoNames)
      ? yield* byConsecutiveNumbers(videoNames)
      : { isSeries: false, reason: 'names without a title' };
  }
  // Must come before the disc test, or two or three disc images in a series folder would be
  // refused as one film.
  if (isTVSeriesFolder(folderPath)) return yield* inSeriesFolder(cleaned);
  if (videoNames.length <= 3 && areDiscImages(videoNames)) {
    return { isSeries: false, reason: 'the discs of one film' };
  }
  if (yield* isSeriesNaming(cleaned)) {
    if (yield* hasStrongSeriesPattern(cleaned)) return { isSeries: true, reason: 'episode marks' };
    // Looks at the raw names, since cleaning takes out tags such as BluRay. Names that do speak of
    // films fall through to the stricter number test below.
    if (!hasMovieCharacteristics(videoNames)) return { isSeries: true, reason: 'numbered names' };
  }
  return yield* byConsecutiveNumbers(cleaned);
}
