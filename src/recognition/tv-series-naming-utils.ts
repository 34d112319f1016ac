import { runSteps, type Steps } from '../base/steps';
import { boundedName, boundedPath } from './common-text';
import { decideSeries } from './series-decision';
import { isTVSeriesEpisode } from './series-evidence';

/** The decision in steps, for folders of thousands of files. */
function* decideInSteps(folderPath: string, videoNames: readonly string[]): Steps<boolean> {
  const { isSeries, reason } = yield* decideSeries(
    boundedPath(folderPath),
    videoNames.map(boundedName),
  );
  console.debug(`${isSeries ? 'series' : 'no series'}: ${reason}`);
  return isSeries;
}

/** Whether the videos lying directly in one folder are the episodes of one series. */
function isTVSeriesNaming(folderPath: string, videoNames: readonly string[]): boolean {
  return runSteps(decideInSteps(folderPath, videoNames));
}

export const TvSeriesNamingUtils = { isTVSeriesNaming, decideInSteps, isTVSeriesEpisode };
