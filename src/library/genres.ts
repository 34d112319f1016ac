/** The genres that library rows name by number, with what the pages show for them. */
export const genreDetails: ReadonlyMap<number, { name: string; image: string }> = new Map(
  [
    [12, '冒险', 'adventure'],
    [14, '奇幻', 'fantasy'],
    [16, '动画', 'animation'],
    [18, '剧情', 'drama'],
    [27, '恐怖', 'horror'],
    [28, '动作', 'action'],
    [35, '喜剧', 'comedy'],
    [36, '历史', 'history'],
    [37, '西部', 'western'],
    [53, '惊悚', 'thriller'],
    [80, '犯罪', 'crime'],
    [99, '纪录', 'documentary'],
    [878, '科幻', 'scifi'],
    [9648, '悬疑', 'mystery'],
    [10402, '音乐', 'music'],
    [10749, '爱情', 'romance'],
    [10751, '家庭', 'family'],
    [10752, '战争', 'war'],
    [10759, '动作冒险', 'action_adventure'],
    [10762, '儿童', 'animation'],
    [10763, '新闻', 'news'],
    [10764, '真人秀', 'reality_show'],
    [10765, '科幻幻想', 'sci_fi_fantasy'],
    [10766, '肥皂剧', 'soap_opera'],
    [10767, '脱口秀', 'talk_show'],
    [10768, '战争政治', 'war_politics'],
    [10770, '电视电影', 'tvmovie'],
  ].map(([id, name, image]) => [
    id as number,
    { name: name as string, image: `assets/images/genre_${image}.png` },
  ]),
);

/** Whole libraries share a few hundred of these texts, so each is read once. */
const known = new Map<string, readonly number[]>();

/** The ids in a row's `genreIds`. Fails when the text is no JSON list of whole numbers. */
export function readGenreIds(genreIds: string | null): readonly number[] {
  if (!genreIds) return [];
  let ids = known.get(genreIds);
  if (!ids) {
    ids = JSON.parse(genreIds) as number[];
    if (!Array.isArray(ids) || !ids.every(Number.isInteger)) throw new Error('no list of numbers');
    known.set(genreIds, ids);
  }
  return ids;
}

/** The Chinese names of a row's genres, joined by "/"; empty when the text cannot be read. */
export function getGenreNames(genreIds: string | null): string {
  try {
    return readGenreIds(genreIds)
      .flatMap((id) => genreDetails.get(id)?.name ?? [])
      .join('/');
  } catch {
    return '';
  }
}
