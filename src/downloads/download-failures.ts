import { isAxiosError } from 'axios';
import { errorText, maskSecrets } from '../base/mask-secrets';
import { SourceError } from '../sources/source-driver';

export interface DownloadFailure {
  /** Shown in the list. */
  readonly text: string;
  /** Worth another try by and by. */
  readonly isPassing?: true;
}

export const WAITING_TO_RETRY = '网络异常，等待重试';
export const NO_ADDRESS: DownloadFailure = { text: '无法获取下载地址' };

const NO_NETWORK: DownloadFailure = { text: '网络异常，下载失败', isPassing: true };

/** Why the source gave no address. */
export function sourceFailure(error: unknown): DownloadFailure {
  if (error instanceof SourceError) {
    return error.kind === 'unreachable' ? NO_NETWORK : { text: maskSecrets(error.message) };
  }
  if (isAxiosError(error) && !error.response) return NO_NETWORK;
  return { text: `获取下载地址失败: ${errorText(error)}` };
}

const transferFailures: Record<string, DownloadFailure> = {
  unreachable: NO_NETWORK,
  timeout: NO_NETWORK,
  // Addresses run out; the next try asks for a new one.
  refused: { text: '服务器拒绝了下载', isPassing: true },
  full: { text: '手机存储空间不足' },
};

/** Why the host broke off. */
export function transferFailure(code = ''): DownloadFailure {
  return transferFailures[code] ?? { text: '下载失败' };
}
