import { inBackground } from '../base/in-background';
import { isSingleEpisodeTV } from '../episodes/single-files';
import { type MediaMap, parseScraperMedia } from './media-map';
import type { PlayerServices } from './player-services';

/** The episodes among which the player goes on by itself: those of the played season with a file. */
export function playLists({ seasonFiles }: Pick<PlayerServices, 'seasonFiles'>) {
  /** A text of JSON for each; none for a film. */
  async function getPlayList(map: MediaMap): Promise<string[]> {
    const played = parseScraperMedia(map);
    if (played.mediaType !== 'tv') return [];
    const season = isSingleEpisodeTV(played)
      ? played
      : { ...played, thirdPartId: played.thirdParentId };
    const kept = await seasonFiles.kept(season);
    const isKept = kept.length > 0;
    if (isKept && (await seasonFiles.isOld(season))) inBackground(seasonFiles.find(season));
    const episodes = isKept ? kept : (await seasonFiles.find(season)).episodes;
    return episodes.map(({ name: known, thirdPartId, seasonNumber, episodeNumber }) => {
      const name = known || `第${episodeNumber}集`;
      return JSON.stringify({
        name,
        originFileName: name,
        thirdPartId,
        seasonNumber,
        episodeNumber,
      });
    });
  }

  return { getPlayList };
}
