/*
 * The pattern lists that weigh a name for signs of a series. Near-equal lists differ on purpose:
 * each serves one question, and one list for all would change the answers.
 */

/** Signs of an episode in a file that stands by itself. */
export const EPISODE_PATTERNS = [
  /[sS](\d+)[eE](\d+)/,
  /[sS](\d+)\.?[eE](\d+)/,
  /[sS](\d+)[eE][pP](\d+)/,
  /[sS](\d+)\.?[dD](\d+)/,
  /(?<!\d)[sS](\d+)\.(0?\d{1,2})(?!\d)/i,
  /(\d+)[eE](\d+)/,
  /\b[eE][pP]?(\d+)\b/,
  /episode\.?(\d+)/i,
  /第(\d+|[一二三四五六七八九十百]+)集/,
  /第(\d+|[一二三四五六七八九十百]+)[话話]/,
  /第(\d+|[一二三四五六七八九十百]+)期/,
  /(\d+|[一二三四五六七八九十百]+)集/,
  /(\d+|[一二三四五六七八九十百]+)[话話]/,
  /season[\s._-]*(0?\d{1,2})/i,
];

/** Names of which most match here are surely a series. */
export const STRONG_SERIES_PATTERNS = [
  ...EPISODE_PATTERNS.slice(0, 13),
  /段(\d+)/,
  /段落(\d+)/,
  /第(\d+)[-~至](\d+)集/,
  /(\d+)[-~至](\d+)集/,
  /(\d+)[-~至](\d+)/,
  /\[(\d+)\]/,
  /\.(\d+)\./,
  /(?<!\w)[sS](0?\d{1,2})(?![\dA-Za-z])/,
  /season[\s._-]*(0?\d{1,2})/i,
];

/** Ways to number episodes. The first that matches a name decides which numbers are taken. */
export const SERIES_NAMING_PATTERNS = [
  ...EPISODE_PATTERNS.slice(0, 7),
  /第(\d+|[一二三四五六七八九十百]+)集/,
  /第(\d+|[一二三四五六七八九十百]+)[话話]/,
  /第(\d+|[一二三四五六七八九十百]+)期/,
  /第(\d+|[一二三四五六七八九十百]+)季/,
  /第(\d+|[一二三四五六七八九十百]+)回/,
  /第(\d+|[一二三四五六七八九十百]+)章/,
  /第(\d+|[一二三四五六七八九十百]+)节/,
  /第(\d+|[一二三四五六七八九十百]+)部/,
  /第(\d+|[一二三四五六七八九十百]+)篇/,
  /段(\d+)/,
  /段落(\d+)/,
  /(\d+|[一二三四五六七八九十百]+)集/,
  /(\d+|[一二三四五六七八九十百]+)[话話]/,
  /(\d+|[一二三四五六七八九十百]+)期/,
  /(\d+|[一二三四五六七八九十百]+)季/,
  /(\d+|[一二三四五六七八九十百]+)回/,
  /(\d+|[一二三四五六七八九十百]+)章/,
  /(\d+|[一二三四五六七八九十百]+)节/,
  /(\d+|[一二三四五六七八九十百]+)部/,
  /(\d+|[一二三四五六七八九十百]+)篇/,
  /第(\d+)[-~至](\d+)集/,
  /(\d+)[-~至](\d+)集/,
  /(\d+)[-~至](\d+)/,
  /episode\.?(\d+)/i,
  /\[(\d+)\]/,
  /\.(\d+)\./,
  /\.([1-9]\d{0,2})$/,
  /([1-9]\d{0,2})\.(mp4|mkv|avi|mov|wmv|flv|webm|m4v)$/,
  /^([1-9]\d{0,2})$/,
  /[^\d]+(\d{1,3})$/,
  /(20\d{2})[.\-_]?(0[1-9]|1[0-2])[.\-_]?(0[1-9]|[12]\d|3[01])/,
  /(\d{2})[.\-_]?(0[1-9]|1[0-2])[.\-_]?(0[1-9]|[12]\d|3[01])/,
  /(20\d{2})(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])/,
  /(\d{6})/,
  /(20\d{2})年(0?[1-9]|1[0-2])月(0?[1-9]|[12]\d|3[01])日?/,
];

/** Dates of broadcast. */
export const DATE_PATTERNS = [
  /(20\d{2})[.\-_]?(0[1-9]|1[0-2])[.\-_]?(0[1-9]|[12]\d|3[01])/,
  /(20\d{2})(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])/,
  /(20\d{2})年(0?[1-9]|1[0-2])月(0?[1-9]|[12]\d|3[01])日?/,
  /(?<!\d)\d{2}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])(?!\d)/,
];

/** Words in the path of a folder that holds series. */
export const SERIES_FOLDER_KEYWORDS = [
  ...['电视剧', '连续剧', '剧集', '系列剧', '电视连续剧', '国产剧', '日剧', '韩剧', '台剧', '港剧'],
  ...['美剧', '泰剧', '英剧', '港台剧', '日韩剧', 'season', 'episode', 'tv series', '综艺'],
  ...['真人秀', '脱口秀', '访谈', '选秀', '歌唱', '舞蹈', '竞技', '快乐大本营', '天天向上', '跑男'],
  ...['极限挑战', '向往的生活', 'variety', 'show', 'talk show', 's01e'],
];

export const SERIES_FOLDER_PATTERNS = [
  /第\s*(\d+|[一二三四五六七八九十百]+)\s*季/i,
  /第\s*(\d+|[一二三四五六七八九十百]+)\s*部/i,
  /season\s*(\d+|[一二三四五六七八九十百]+)/i,
  /第\s*(\d+|[一二三四五六七八九十百]+)\s*集/i,
  /(\d+|[一二三四五六七八九十百]+)\s*集/i,
  /(?<!\d)[sS](\d+)\.(0?\d{1,2})(?!\d)/i,
  /[sS](\d+)[eE](\d+)/i,
  /[sS](\d+)\.?[eE](\d+)/i,
];

export const FILM_KEYWORDS = 'BluRay ULTRAHD Atmos TrueHD DTS remux remuxed UHD 电影 movie film'
  .toLowerCase()
  .split(' ');
