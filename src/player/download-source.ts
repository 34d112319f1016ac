import { sourceKind } from '../sources/accounts/source-kinds';
import { SourceError, type StoredFile } from '../sources/source-driver';
import type { PlayerServices } from './player-services';

/** Where a whole file can be fetched for some hours, and what the request must carry. */
export interface MediaDownloadSource {
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  /** In bytes, where the source tells it. */
  readonly size?: number;
}

/** Downloads wait their turn; nobody looks on. */
const inBackground = { purpose: 'scan' } as const;

export function downloadSources({ findSource }: Pick<PlayerServices, 'findSource'>) {
  return {
    /** Null when the file has no address. The text of a `SourceError` says why it cannot be fetched. */
    async resolveDownloadSource(
      file: StoredFile & { readonly scraperType: string | null },
    ): Promise<MediaDownloadSource | null> {
      const refusal = sourceKind(file.scraperType)?.noDownloads;
      if (refusal) throw new SourceError('refused', refusal);
      const source = findSource(file.scraperType);
      if (!source) return null;
      const address = source.downloadAddress
        ? source.downloadAddress(file, inBackground)
        : source.playAddress(file, inBackground).then((url) => ({ url }));
      const [found, headers = {}] = await Promise.all([address, source.headers?.(file)]);
      if (!found?.url) return null;
      if (/\.m3u8/i.test(found.url)) {
        throw new SourceError('refused', '该视频仅提供在线转码地址，暂不支持下载');
      }
      return { ...found, url: found.url, headers };
    },
  };
}
