import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/** What the versions of a film are called: by what their file names tell, or by the file names. */

type Version = Pick<ScraperMediaEntity, 'path' | 'name'>;

function getMovieFileName({ path, name }: Version): string {
  return path ? path.slice(path.lastIndexOf('/') + 1) : (name ?? '');
}

/** Labels stand only where they tell the versions apart; otherwise all show their file names. */
export function getMovieVersionName(version: Version, versions: readonly Version[]): string {
  const fileName = getMovieFileName(version);
  if (versions.length <= 1) return fileName;
  const labels = versions.map((one) => extractMovieVersionLabel(getMovieFileName(one)));
  if (labels.includes('') || new Set(labels).size === 1) return fileName;
  return labels[versions.findLastIndex(({ path }) => path === version.path)] || fileName;
}

/** "4K · 国语版 · H265"; empty when the name tells nothing. */
export function extractMovieVersionLabel(fileName: string): string {
  const name = fileName.toLowerCase();
  return [extractResolutionTag(name), extractLanguageTag(name), ...extractCodecAndAudioTags(name)]
    .filter(Boolean)
    .join(' · ');
}

const resolutions: [RegExp, string][] = [
  [/(?<!\d)(8k|4320p)(?!\d)/, '8K'],
  [/(?<!\d)(4k|2160p|uhd)(?!\d)/, '4K'],
  [/(?<!\d)(2k|1440p|qhd)(?!\d)/, '2K'],
  [/(?<!\d)(1080p?|fhd)(?!\d)/, '1080P'],
];

/** The extractors take names in lower case. */
function extractResolutionTag(name: string): string | null {
  return resolutions.find(([pattern]) => pattern.test(name))?.[1] ?? null;
}

const languages: [string[], string][] = [
  [['粤语', 'cantonese'], '粤语版'],
  [['英语', 'english'], '英语版'],
  [['国语', '普通话', 'mandarin'], '国语版'],
];

function extractLanguageTag(name: string): string | null {
  return languages.find(([words]) => words.some((word) => name.includes(word)))?.[1] ?? null;
}

const H265 = /(?<![a-z0-9])(h[.\-_ ]?265|x265|hevc)(?![a-z0-9])/;
const H264 = /(?<![a-z0-9])(h[.\-_ ]?264|x264|avc)(?![a-z0-9])/;
const DOLBY = ['dolby', '杜比', 'truehd', 'atmos'];

function extractCodecAndAudioTags(name: string): string[] {
  const tags: string[] = [];
  if (H265.test(name)) tags.push('H265');
  else if (H264.test(name)) tags.push('H264');
  if (name.includes('dts')) tags.push('DTS');
  if (DOLBY.some((word) => name.includes(word))) tags.push('杜比');
  return tags;
}
