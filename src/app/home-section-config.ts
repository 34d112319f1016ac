import { parseJson } from '../base/json';
import { flag, integer, list, type RecordOf, record, required, text } from '../base/json-readers';

/** One section of the home tab: what it holds is told by its key. */
const homeSectionConfig = record({
  key: required(text),
  title: required(text),
  enabled: required(flag),
  order: required(integer),
});
export interface HomeSectionConfig extends RecordOf<typeof homeSectionConfig> {}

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

/** The sections as they are stored: a JSON text, read in their order. */
export const storedHomeSections = {
  read(stored: unknown): readonly HomeSectionConfig[] {
    const sections = required(list(homeSectionConfig))(parseJson(required(text)(stored)));
    return sections.sort((one, other) => one.order - other.order);
  },
  write: (sections: readonly HomeSectionConfig[]) =>
    JSON.stringify(sections.map(homeSectionConfig.write)),
};
