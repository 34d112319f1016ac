import { removeArchive } from '../backend/log-upload';
import { MediaRatingCacheHelper } from '../detail/title/rating-cache';
import { host } from '../host/current';
import { clearLog } from '../host/log';
import { EmbyHomeCacheHelper } from '../server-pages/home/emby-home-cache-helper';
import { removeHeaderPicture } from '../settings/mine/header-picture';
import { ColorExtractor } from '../ui/pictures/color-extractor';

/**
 * What a user leaves on the phone beside the database. With the cookies of a drive's page, the next
 * user would be logged in to it.
 */
export async function removeTraces(): Promise<void> {
  await Promise.all([
    host().webView.clearData(),
    removeHeaderPicture(host()),
    EmbyHomeCacheHelper.forgetAll(),
    MediaRatingCacheHelper.forgetAll(),
    ColorExtractor.forgetAll(),
    removeArchive(),
    clearLog(),
  ]);
}
