import { orElse, record, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { lastSegment } from '../base/paths';
import { logcate } from '../host/log';
import { type AskedMedia, askedMedia, isKnown } from './asked-media';
import type { MediaMap } from './media-map';
import type { PlayerServices } from './player-services';

const offered = record({ localFilePath: orElse(text, ''), language: text });

/** In bytes. */
const LIMIT = 1024 * 1024;

type Services = Pick<PlayerServices, 'api' | 'repository' | 'host'>;

/** Gives a subtitle of the phone to everybody who watches the same film. */
export function subtitleUpload({ api, repository, host }: Services) {
  /** JSON of a code, a message and perhaps the address of the stored subtitle. */
  async function uploadLocalSubtitle(map: MediaMap): Promise<string> {
    const { localFilePath: path, language } = offered(map);
    const refusal = await refusalOf(path);
    if (refusal) return JSON.stringify({ code: 403, message: refusal });
    try {
      const media = await askedMedia(map, repository);
      if (!isKnown(media)) {
        return JSON.stringify({ code: 402, message: '缺少影片信息，无法上传' });
      }
      return JSON.stringify(await upload(media, path, language || systemLanguageTag()));
    } catch (error) {
      logcate(`uploadLocalSubtitle error: ${errorText(error)}`);
      return JSON.stringify({ code: -1, message: errorText(error) });
    }
  }

  async function refusalOf(path: string): Promise<string | null> {
    if (path === '' || /^https?:\/\//.test(path)) return '无效本地路径';
    const file = await host.files.stat(path);
    if (!file || file.isDirectory) return '文件不存在';
    if (file.size < 1 || file.size > LIMIT) return '文件大小不合法';
    return /.\.(srt|ass|ssa)$/i.test(lastSegment(path)) ? null : '后缀不支持';
  }

  /** Only where the backend has none yet. */
  async function upload(media: AskedMedia, path: string, language: string): Promise<object> {
    const { mediaId: tmdbId, mediaType, season, episode } = media;
    const place = mediaType === 'tv' ? { season, episode } : {};
    const { code, msg, data } = (await api.matchSubtitleV2({ tmdbId, mediaType, ...place })).data;
    if (code === 200) return { code, message: '已有匹配，跳过上传', url: data?.url ?? '' };
    if (code !== 201) return { code: code ?? -1, message: msg ?? 'match 失败' };
    const form = new FormData();
    for (const [name, value] of Object.entries({ tmdbId, mediaType, language, ...place })) {
      form.append(name, String(value));
    }
    const content = new Uint8Array(await host.files.read(path));
    const type = 'application/octet-stream';
    form.append('file', new Blob([content], { type }), lastSegment(path));
    const { data: stored } = await api.uploadSubtitleV2(form);
    return { code: stored.code ?? -1, message: stored.msg ?? '', url: stored.data?.url ?? '' };
  }

  return { uploadLocalSubtitle };
}

/** "zh-CN": the phone's language and country, without the script that may stand between them. */
function systemLanguageTag(): string {
  const { language, region } = new Intl.Locale(Intl.DateTimeFormat().resolvedOptions().locale);
  return region ? `${language}-${region}` : language;
}
