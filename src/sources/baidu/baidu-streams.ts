import { setting } from '../../base/settings';
import type { FileStream } from '../source-driver';

const sizes = [
  { height: 1080, width: 1920, from: 1920, definition: 4 },
  { height: 720, width: 1280, from: 1280, definition: 3 },
  { height: 480, width: 854, from: 854, definition: 2 },
];

/** The versions that the drive makes of a film: none is larger than the film itself. */
export function streamsOf(
  path: string,
  film: { readonly width: number | null; readonly height: number | null },
  accessToken: string,
): FileStream[] {
  return sizes
    .filter(({ from, height }) => (film.width ?? 0) >= from || (film.height ?? 0) >= height)
    .map(({ height, width, definition }) => ({
      url: streamAddress(path, `M3U8_AUTO_${height}`, accessToken),
      title: `${height}P`,
      ...{ width, height, definition },
    }));
}

function streamAddress(path: string, type: string, accessToken: string): string {
  const { origin } = new URL(setting('baiduApiAddress'));
  const query = `path=${encodeURIComponent(path)}&type=${type}&access_token=${accessToken}`;
  return `${origin}/rest/2.0/xpan/file?method=streaming&${query}`;
}
