/**
 * Where the user stopped is found by the title. When the library says that these files have another one,
 * because it was corrected here or on another device, what is known of them goes along.
 */
export function followTitles(paths: readonly string[]) {
  return {
    sql: `UPDATE scraper_media_history
      SET mediaId = (SELECT mediaId FROM scraper_media WHERE path = mediaPath)
      WHERE mediaPath IN (
        SELECT path FROM scraper_media
        WHERE path IN (SELECT value FROM json_each(?1)) AND mediaId > 0
      ) AND mediaId IS NOT (SELECT mediaId FROM scraper_media WHERE path = mediaPath)`,
    params: [JSON.stringify(paths)],
  };
}
