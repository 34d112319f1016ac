import { parseJson } from '../base/json';
import { flag, integer, list, type RecordOf, record, required, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import type { Preferences } from '../host/host';

/** One section of the home tab: what it holds is told by its key. */
const homeSectionConfig = record({
  key: required(text),
  title: required(text),
  enabled: required(flag),
  order: required(integer),
});
export interface HomeSectionConfig extends RecordOf<typeof homeSectionConfig> {}

export const HOME_SECTIONS_KEY = 'home_section_configs';

export const defaultHomeSections: readonly HomeSectionConfig[] = [
  ['recently_played', '最近播放'],
  ['movies', '电影'],
  ['tv_shows', '剧集'],
  ['collection', '合集'],
  ['anime', '动漫'],
  ['documentary', '纪录片'],
  ['music', '音乐'],
  ['variety', '综艺'],
  ['emby', 'Emby'],
  ['movie_series', '电影系列'],
  ['other', '其他'],
  ['categories', '类别'],
].map(([key, title], order) => ({ key: key!, title: title!, enabled: true, order }));

/** The stored sections in their order. What cannot be read gives the default ones. */
export async function readHomeSections(
  preferences: Preferences,
): Promise<readonly HomeSectionConfig[]> {
  try {
    const stored = await preferences.get<string>(HOME_SECTIONS_KEY);
    if (stored === null) return defaultHomeSections;
    const sections = required(list(homeSectionConfig))(parseJson(stored));
    return sections.sort((one, other) => one.order - other.order);
  } catch (error) {
    console.error(`加载首页板块配置失败: ${errorText(error)}`);
    return defaultHomeSections;
  }
}

export async function writeHomeSections(
  preferences: Preferences,
  sections: readonly HomeSectionConfig[],
): Promise<void> {
  await preferences.set(HOME_SECTIONS_KEY, JSON.stringify(sections.map(homeSectionConfig.write)));
}

/** What the carousel shows; the label itself is what is stored. */
export const carouselModes = ['智能推荐', '最近新增', '最近播放', '我的收藏'] as const;
export const CAROUSEL_MODE_KEY = 'carousel_display_logic';
