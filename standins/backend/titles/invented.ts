import { createHash } from 'node:crypto';
import { type MediaType, type Person, pick, randomOf, realNumber, type Title } from './title';

/** All that must be remembered of an invented title; the rest follows from it. */
export interface Seed {
  name: string;
  /** Tells films of one name apart; series have none. */
  year: number | null;
  /** The highest season that anybody had files of. */
  seasons: number;
}

const GENRES = {
  movie: [18, 35, 28, 12, 878, 53, 9648, 10749, 14, 80, 10751, 36],
  tv: [18, 35, 9648, 80, 10759, 10765, 10768, 10751],
};
const EPISODES = [12, 13, 16, 20, 24, 24, 30, 36, 40];

const WHEN = [
  '一个漫长的雨季里',
  '离开故乡十年之后',
  '毕业前的最后一个夏天',
  '停电的那个夜晚',
  '战争结束的第二年',
  '世纪末的最后一个月',
  '初雪落下的清晨',
  '一场没有赢家的比赛过后',
  '小镇通车的那一天',
  '台风登陆前夜',
];
const WHO = [
  '沉默寡言的修表匠',
  '刚刚失业的记者',
  '不肯退休的老船长',
  '总是迟到的实习医生',
  '独自带着女儿的司机',
  '一对多年不说话的兄弟',
  '自称从未撒谎的律师',
  '被调往边境的年轻警员',
  '守着旧影院的放映员',
  '只在夜里出门的画家',
];
const WHAT = [
  '收到一封没有署名的信',
  '在旧箱子里发现一卷胶片',
  '接到一通来自未来的电话',
  '被错认成另一个人',
  '继承了一栋无人敢住的房子',
  '答应了一个荒唐的请求',
  '目睹了一件不该看见的事',
  '找回了失踪多年的朋友',
  '决定把一个秘密说出来',
  '踏上了一列没有终点的火车',
];
const THEN = [
  '为了弄清真相，只能回到一切开始的地方。',
  '平静的日子从此裂开一道口子，光也照了进来。',
  '当所有人都劝他放手时，故事才真正开始。',
  '而留给他们的时间，只剩下七天。',
  '一路上遇见的每个人，似乎都知道得比他更多。',
  '最难面对的，原来一直是自己。',
  '有些告别需要练习，有些重逢不需要理由。',
  '真相越近，信任越少。',
  '他们用笨拙的方式，学会了彼此照亮。',
  '没有人想到，这会改变整座城市。',
];

const SURNAMES = [...'沈顾林苏陆江贺秦程许宋白温叶周方唐夏罗闻'];
const GIVEN = [
  '知夏',
  '北辰',
  '予安',
  '云川',
  '清和',
  '南乔',
  '以宁',
  '望舒',
  '明远',
  '若水',
  '景行',
  '听雨',
  '怀瑾',
  '星野',
  '青禾',
  '思远',
];
const ROLES = [
  '阿宁',
  '老周',
  '小满',
  '陈默',
  '何老师',
  '队长',
  '阿杰',
  '林医生',
  '房东',
  '外婆',
  '大刘',
  '神秘人',
];

/** The id under which an invented title is always found again. */
export function inventedId(type: MediaType, { name, year }: Seed): number {
  const key = `${type}/${plain(name)}/${type === 'movie' && year ? year : ''}`;
  // 40 bits: enough for large libraries, and an id times 1000 is still an exact number.
  return Number.parseInt(createHash('md5').update(key).digest('hex').slice(0, 10), 16) + 1_000_000;
}

/** Makes up a whole record, for the same seed always the same one. */
export function invent(type: MediaType, id: number, seed: Seed): Title {
  const random = randomOf(`${id}`);
  const first = pick(random, GENRES[type]);
  const second = pick(random, GENRES[type]);
  const year = seed.year ?? 1998 + Math.floor(random() * 27);
  const [language, country] = originOf(seed.name, random);
  const episodes = pick(random, EPISODES);
  return {
    id,
    type,
    name: seed.name,
    original: seed.name,
    language,
    country,
    date: dateIn(year, random),
    genres: first === second ? [first] : [first, second],
    runtime: type === 'tv' ? 45 : 88 + Math.floor(random() * 50),
    rating: realNumber(6 + random() * 3),
    overview: `${pick(random, WHEN)}，${pick(random, WHO)}${pick(random, WHAT)}。${pick(random, THEN)}`,
    people: inventPeople(id),
    seasons: Array.from({ length: type === 'tv' ? seed.seasons : 0 }, (_, index) => ({
      number: index + 1,
      date: dateIn(year + index, random),
      episodes,
    })),
  };
}

/** One director and six actors. They come from a troupe of 320, so that people have many works. */
export function inventPeople(id: number): Person[] {
  const random = randomOf(`people of ${id}`);
  const numbers = new Set<number>();
  while (numbers.size < 7) numbers.add(Math.floor(random() * SURNAMES.length * GIVEN.length));
  return [...numbers].map((number, index) => ({
    id: 10_000 + number,
    name: `${SURNAMES[number % SURNAMES.length]}${GIVEN[Math.floor(number / SURNAMES.length)]}`,
    ...(index === 0 ? { job: 'Director' } : { character: ROLES[(number + index) % ROLES.length] }),
  }));
}

/** A name without anything that is written now so, now so. */
export function plain(name: string): string {
  return name.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, '');
}

function originOf(name: string, random: () => number): [string, string] {
  if (/[\u3040-\u30ff]/.test(name)) return ['ja', '日本'];
  if (/[\uac00-\ud7af]/.test(name)) return ['ko', '韩国'];
  if (/\p{Script=Han}/u.test(name)) return ['zh', '中国'];
  return ['en', pick(random, ['美国', '英国', '加拿大', '澳大利亚'])];
}

function dateIn(year: number, random: () => number): string {
  const two = (limit: number) => `${1 + Math.floor(random() * limit)}`.padStart(2, '0');
  return `${year}-${two(12)}-${two(28)}`;
}
