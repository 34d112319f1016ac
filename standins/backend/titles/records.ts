/*
 * Turns a title into the records that the media API answers with, from search hits to details,
 * seasons, credits, ratings and images. Search and detail records share one set of common fields,
 * and picture paths are built first and then put behind the server's address. Figures that a title
 * does not carry, such as popularity or votes for an episode, come from generators seeded with its
 * id, so repeated requests give the same numbers. That holds only while the seed texts and the
 * order of the draws stay as they are.
 */
import type { FileTitle } from './file-title';
import { type Person, pick, randomOf, realNumber, type Season, type Title } from './title';

/** Where the pictures of a title are, as the metadata service names them. */
export function picturePath(kind: string, title: Title, part: number | string = ''): string {
  // Only an empty part is left out, so season 0 keeps its number: series 5 gives "tv-5" alone and
  // "tv-5-0" for its specials.
  const name = [title.type, title.id, ...(part === '' ? [] : [part])].join('-');
  return `/${kind}/${name}.${kind === 'logo' ? 'png' : 'jpg'}`;
}

/** The whole address of a picture; `site` is the server that draws it. */
export function pictureAddress(site: string, path: string, size = 'w500'): string {
  // The path must bring its own leading slash: "/poster/tv-5.jpg" becomes
  // "/t/p/w500/poster/tv-5.jpg" behind the site.
  return `${site}/t/p/${size}${path}`;
}

/** What is the same in every record of a title. */
function commonFields(title: Title, site: string) {
  const isFilm = title.type === 'movie';
  // Popularity takes the first draw and the vote count the second; another draw between them would
  // change the votes of existing titles.
  const random = randomOf(`figures of ${title.id}`);
  const poster = picturePath('poster', title);
  const backdrop = picturePath('backdrop', title);
  return {
    id: title.id,
    overview: title.overview,
    original_language: title.language,
    original_title: isFilm ? title.original : null,
    title: isFilm ? title.name : null,
    // Pages that look for a name first would show a film's file name without it.
    name: title.name,
    original_name: isFilm ? null : title.original,
    release_date: isFilm ? title.date : null,
    first_air_date: isFilm ? null : title.date,
    poster_path: poster,
    backdrop_path: backdrop,
    posterSrc: pictureAddress(site, poster),
    backdropSrc: pictureAddress(site, backdrop, 'w1280'),
    popularity: realNumber(5 + random() * 90),
    vote_average: title.rating,
    vote_count: 200 + Math.floor(random() * 9000),
    adult: false,
  };
}

/** A title as a scan or a search finds it. */
export function searchRecord(title: Title, site: string, file?: FileTitle): object {
  // Null means that no season is known, while 0 is the specials, so the tests below compare with
  // null instead of asking for truth.
  const season = file?.season ?? null;
  const { collection } = title;
  return {
    ...commonFields(title, site),
    media_type: title.type,
    video: false,
    genre_ids: title.genres,
    cast_ids: title.people.filter(({ job }) => !job).map(({ id }) => id),
    crew_ids: title.people.filter(({ job }) => job).map(({ id }) => id),
    season,
    seasonId: season === null ? null : seasonId(title, season),
    seasonName: season === null ? null : seasonName(season),
    seasons_poster: season === null ? null : picturePath('season', title, season),
    episode: file?.episode ?? null,
    source_type: 'tmdb',
    watched: false,
    country: title.country,
    belongs_to_collection: collection ? collectionRecord(collection, site) : null,
  };
}

function collectionRecord({ id, name }: { id: number; name: string }, site: string) {
  const poster = `/collection/${id}.jpg`;
  const backdrop = `/collection-backdrop/${id}.jpg`;
  return {
    id,
    name,
    poster_path: poster,
    backdrop_path: backdrop,
    collectionPosterSrc: pictureAddress(site, poster),
    collectionBackdropSrc: pictureAddress(site, backdrop, 'w1280'),
  };
}

/** The detail of a title, with its logos. */
export function detailRecord(title: Title, site: string): object {
  const isFilm = title.type === 'movie';
  const episodes = title.seasons.reduce((sum, season) => sum + season.episodes, 0);
  const logo = {
    id: `${title.id}`,
    lang: 'zh',
    url: pictureAddress(site, picturePath('logo', title), 'original'),
    likes: '3',
  };
  return {
    mediaInfo: {
      ...commonFields(title, site),
      genres: title.genres.map((id) => ({ id, name: genreNames[id] })),
      posterDetailSrc: pictureAddress(site, picturePath('poster', title), 'w780'),
      tagline: '',
      status: isFilm ? 'Released' : 'Ended',
      runtime: isFilm ? title.runtime : null,
      episode_run_time: isFilm ? null : [title.runtime],
      number_of_seasons: isFilm ? null : title.seasons.length,
      number_of_episodes: isFilm ? null : episodes,
      seasons: isFilm
        ? null
        : title.seasons.map((season) => ({
            id: seasonId(title, season.number),
            season_number: season.number,
            name: seasonName(season.number),
            overview: title.overview,
            poster_path: picturePath('season', title, season.number),
            air_date: season.date,
            episode_count: season.episodes,
          })),
      spoken_languages: [{ iso_639_1: title.language }],
      production_countries: [{ name: title.country }],
    },
    imgs: { tmdb_id: `${title.id}`, name: title.name, [isFilm ? 'movielogo' : 'tvlogo']: [logo] },
  };
}

/** One season with its episodes. */
export function seasonRecord(title: Title, season: Season, site: string): object {
  // The seed holds title and season, so a season keeps its order of names from request to request.
  // There are 40 names; a 41st episode would start again at the first.
  const names = shuffled(episodeNames, randomOf(`episodes ${title.id} ${season.number}`));
  // A date without a time is read as UTC and written back as UTC, so no time zone shifts the day.
  // Episodes follow weekly: from 2008-04-10 the third one, index 2, airs on 2008-04-24.
  const first = Date.parse(season.date);
  return {
    _id: `${title.id}-${season.number}`,
    id: seasonId(title, season.number),
    name: seasonName(season.number),
    season_number: season.number,
    air_date: season.date,
    overview: title.overview,
    vote_average: title.rating,
    poster_path: picturePath('season', title, season.number),
    episodes: Array.from({ length: season.episodes }, (_, index) => {
      // Each episode has its own generator, so its figures do not depend on the length of the
      // season. The fields draw in the order written: id, story, rating, vote count.
      const random = randomOf(`${title.id} ${season.number} ${index}`);
      const still = picturePath('still', title, `${season.number}-${index + 1}`);
      return {
        id: 1 + Math.floor(random() * 2 ** 31),
        show_id: title.id,
        season_number: season.number,
        episode_number: index + 1,
        episode_type: index + 1 === season.episodes ? 'finale' : 'standard',
        name: names[index % names.length],
        overview: pick(random, episodeStories),
        air_date: new Date(first + index * 7 * 86_400_000).toISOString().slice(0, 10),
        runtime: title.runtime,
        still_path: still,
        stillPathSrc: pictureAddress(site, still),
        vote_average: realNumber(title.rating - 0.5 + random()),
        vote_count: 20 + Math.floor(random() * 500),
        crew: [],
        guest_stars: [],
      };
    }),
  };
}

export function creditsRecord(title: Title, site: string): object {
  // The name is encoded because a slash or question mark in it would break the picture's address.
  // Somebody with a job gets that and no character, which matches the split into cast and crew
  // below.
  const record = ({ id, name, character, job }: Person) => {
    const profile = `/person/${id}/${encodeURIComponent(name)}.jpg`;
    return {
      id,
      name,
      original_name: name,
      gender: 0,
      adult: false,
      profile_path: profile,
      profilepathSrc: pictureAddress(site, profile, 'w185'),
      ...(job ? { job } : { character }),
    };
  };
  return {
    cast: title.people.filter(({ job }) => !job).map(record),
    crew: title.people.filter(({ job }) => job).map(record),
  };
}

export function ratingRecord(title: Title): object {
  const random = randomOf(`ratings of ${title.id}`);
  // Draws anew at each call, within 0.6 of the title's rating and at most 9.8. The result has one
  // digit after the point, so ten times 7.4 is a whole 74, which realNumber lifts to 74.1.
  const near = () => realNumber(Math.min(9.8, title.rating - 0.6 + random() * 1.2));
  // One of the sites counts in percent.
  return { douban: near(), fanqie: realNumber(near() * 10), imdb: near(), tmdb: title.rating };
}

export function imagesRecord(title: Title): object {
  // Ratios are rounded to one digit: 1280 by 720 gives 1.8, and 600 by 900 gives 0.7.
  const image = (kind: string, width: number, height: number) => [
    {
      file_path: picturePath(kind, title),
      aspect_ratio: realNumber(width / height),
      width,
      height,
      vote_average: 5.1,
      vote_count: 3,
      iso_639_1: 'zh',
      iso_3166_1: 'CN',
    },
  ];
  return {
    backdrops: image('backdrop', 1280, 720),
    posters: image('poster', 600, 900),
    logos: image('logo', 800, 240),
  };
}

/**
 * Season 2 of title 1000005 gets 1000005002. Ids of different titles stay apart as long as season
 * numbers are below 1000.
 */
function seasonId(title: Title, season: number): number {
  return title.id * 1000 + season;
}

export function seasonName(season: number): string {
  return season === 0 ? '特别篇' : `第${season}季`;
}

/**
 * Each item gets its sort key once, before sorting; a comparison that drew new numbers would
 * contradict itself. The given list stays unchanged, which matters because all seasons share the
 * names.
 */
function shuffled<T>(list: readonly T[], random: () => number): T[] {
  return list
    .map((item) => ({ item, order: random() }))
    .sort((a, b) => a.order - b.order)
    .map(({ item }) => item);
}

/**
 * A genre id without an entry here gets an undefined name in the detail record.
 */
export const genreNames: Record<number, string> = {
  12: '冒险',
  14: '奇幻',
  16: '动画',
  18: '剧情',
  27: '恐怖',
  28: '动作',
  35: '喜剧',
  36: '历史',
  37: '西部',
  53: '惊悚',
  80: '犯罪',
  99: '纪录',
  878: '科幻',
  9648: '悬疑',
  10402: '音乐',
  10749: '爱情',
  10751: '家庭',
  10752: '战争',
  10759: '动作冒险',
  10762: '儿童',
  10763: '新闻',
  10764: '真人秀',
  10765: '科幻幻想',
  10766: '肥皂剧',
  10767: '脱口秀',
  10768: '战争政治',
  10770: '电视电影',
};

/**
 * The shuffle goes by position, so adding, removing or moving an entry can rename existing
 * episodes.
 */
export const episodeNames = [
  '不速之客',
  '旧账',
  '雨夜',
  '空房间',
  '第三个证人',
  '回声',
  '借来的名字',
  '逆风',
  '无人接听',
  '最后一班船',
  '灯下黑',
  '半张照片',
  '沉默的代价',
  '远方的客人',
  '零点',
  '破冰',
  '归途',
  '双面镜',
  '落子无悔',
  '暗流',
  '失约',
  '另一种可能',
  '春雷',
  '迷路的人',
  '两封信',
  '风起',
  '谎言与茶',
  '屋顶上',
  '未寄出的票',
  '倒计时',
  '旧友',
  '静水',
  '影子',
  '交换',
  '不眠夜',
  '灰烬',
  '盐',
  '渡口',
  '黎明之前',
  '终章',
];

/**
 * The choice depends on the length of this list, so a longer or shorter one can give existing
 * episodes other stories.
 */
export const episodeStories = [
  '一个意外的来访打乱了所有人的计划，旧日的约定被重新提起。',
  '线索指向最不可能的人。信任出现裂痕，而时间不会等待。',
  '他们决定分头行动，却在同一个地方再次相遇。',
  '多年以前的一个选择，在今天给出了答案。',
  '平静的一天从早餐开始，以一场谁也没料到的告别结束。',
  '有人说了谎，有人替他圆谎，也有人终于不想再听。',
  '一张旧照片让两家人重新坐到了同一张桌前。',
  '暴雨困住了所有人，也让他们第一次好好说话。',
];
