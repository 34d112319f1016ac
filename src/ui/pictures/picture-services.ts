import { host } from '../../host/current';

/** The address of a picture of the metadata service; null without a path. */
export function tmdbImageUrl(
  path: string | null | undefined,
  size: 'w185' | 'w500' | 'w1280' | 'original',
) {
  return path ? `${host().settings.imageServiceAddress}/t/p/${size}${path}` : null;
}

export function isDoubanAddress(url: string): boolean {
  const { doubanImageDomain, doubanDomain } = host().settings;
  return [doubanImageDomain, doubanDomain].some((domain) => domain && url.includes(domain));
}

/** That site gives its pictures to its own pages only. */
export function doubanHeaders(): Record<string, string> {
  return {
    'User-Agent':
      'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/91.0.4472.124 Safari/537.36',
    Referer: host().settings.doubanAddress ?? '',
    Accept: 'image/webp,image/apng,image/*,*/*;q=0.8',
    'Accept-Language': 'zh-CN,zh;q=0.9,en;q=0.8',
  };
}
