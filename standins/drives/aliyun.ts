/*
 * Plays the HTTP interface of the Aliyun drive. A client renews its token at the OAuth route and
 * sends it as a Bearer header with each drive call, where it is checked before the call is
 * answered. Listings give file ids, and these lead to download or preview addresses that carry
 * their own end time. The times of recent listings are kept per server, so all its users share one
 * limit.
 */
import { DriveTokens } from '../backend/drive-tokens';
import { Reply } from '../frame/reply';
import { type Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { type DriveFile, DriveFiles, inOrder, signInPage } from './drive-files';

const DRIVE = '1234567';
/** Listings of one second. */
const MOST_LISTINGS = 4;
/** In seconds; how long an address lives unless it is asked to live longer. */
const SHORT_LIFE = 900;
/**
 * Four hours; a longer wish is cut to this, not refused.
 */
const LONGEST_LIFE = 14_400;

const refusal = (status: number, code: string) =>
  Reply.json({ code, message: code, requestId: 'standin' }, status);
const EXPIRED = () => refusal(401, 'AccessTokenExpired');
const MISSING = () => refusal(404, 'NotFound.FileId');

/**
 * A file has only one time here, so both dates sort by it.
 */
const orders = { name: 'name', updated_at: 'time', created_at: 'time', size: 'size' } as const;

/** The Aliyun drive: refusals have an error status, pages follow a marker, addresses do not last. */
export function makeAliyun(
  app: { readonly aliyunClientId: string; readonly aliyunClientSecret: string },
  store: Store,
): StandinServer {
  const tokens = new DriveTokens(store);
  const server = new StandinServer(EXPIRED);
  const files = new DriveFiles('root', (number) => number.toString(16).padStart(40, '6'));
  const listings: number[] = [];

  const forUser = (path: string, answer: (call: Call) => unknown) =>
    server.route('POST', `/adrive/v1.0/${path}`, (call) => {
      // A missing or differently built header gives an empty token, which goes through the same
      // check.
      const token = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1] ?? '';
      return tokens.holds('aliyun', token) ? answer(call) : EXPIRED();
    });
  /** The file that a request is about. */
  const wanted = (call: Call, key: 'file_id' | 'parent_file_id' = 'file_id') => {
    const body = call.json<Record<string, string>>();
    const file = body.drive_id === DRIVE ? files.find(body[key] ?? '') : undefined;
    // Thrown, not returned, so the routes below go on only with a file that was found.
    if (!file) throw MISSING();
    return file;
  };
  // The life is in seconds, the end in milliseconds. A wish for 20000 seconds gives 14400, and
  // none at all gives 900.
  const addressOf = ({ address }: Call, { id }: DriveFile, life = SHORT_LIFE) =>
    `${address}/files/${id}?until=${Date.now() + Math.min(life, LONGEST_LIFE) * 1000}`;

  server.route('GET', '/oauth/authorize', (call) => signInPage('阿里云盘', call));
  server.route('POST', '/oauth/access_token', (call) => {
    const form = call.json<Record<string, string>>();
    const isApp =
      form.client_id === app.aliyunClientId && form.client_secret === app.aliyunClientSecret;
    if (!isApp || form.grant_type !== 'refresh_token') return refusal(400, 'InvalidClient');
    const token = tokens.renew('aliyun', form.refresh_token ?? '');
    return token ? { token_type: 'Bearer', ...token } : refusal(400, 'RefreshTokenInvalid');
  });

  forUser('user/getDriveInfo', () => ({
    user_id: '6f1e00000000000000000000000000aa',
    name: '影迷阿里',
    avatar: '',
    default_drive_id: DRIVE,
    resource_drive_id: '7654321',
    backup_drive_id: DRIVE,
  }));

  forUser('openFile/list', (call) => {
    const now = Date.now();
    // Drops listings that are a full second old. After four at 0, 100, 200 and 300 ms, one at 900
    // is refused and one at 1000 passes. Refused calls are not noted, so they do not prolong the
    // wait.
    while (listings[0] !== undefined && listings[0] <= now - 1000) listings.shift();
    if (listings.length >= MOST_LISTINGS) return refusal(429, 'TooManyRequests');
    listings.push(now);

    const folder = wanted(call, 'parent_file_id');
    const body = call.json<{ limit?: number; marker?: string; [key: string]: unknown }>();
    // The marker is the offset of the next page as text. With 120 entries and a limit of 200, cut
    // to 100, the first page hands out "100" and the second an empty marker, which means the end.
    const start = Number(body.marker ?? 0);
    const end = start + Math.min(body.limit ?? 50, 100);
    const field = orders[(body.order_by ?? '') as 'name'] ?? 'time';
    const all = inOrder(folder.children, field, body.order_direction !== 'ASC');
    const items = all.slice(start, end).map(itemOf);
    return { items, next_marker: end < all.length ? String(end) : '' };
  });

  forUser('openFile/get', (call) => itemOf(wanted(call)));

  forUser('openFile/getDownloadUrl', (call) => {
    const life = call.json<{ expire_sec?: number }>().expire_sec;
    const file = wanted(call);
    return { url: addressOf(call, file, life), method: 'GET', size: file.size };
  });

  forUser('openFile/getVideoPreviewPlayInfo', (call) => {
    const file = wanted(call);
    if (file.kind !== 'video') return refusal(404, 'VideoPreviewNotSupported');
    const url = addressOf(call, file, call.json<{ url_expire_sec?: number }>().url_expire_sec);
    // Only the finished size has an address; the larger one stays "running", so a client has to
    // look at the status.
    const live_transcoding_task_list = [
      { template_id: 'FHD', template_width: 1920, template_height: 1080, status: 'running' },
      { template_id: 'HD', template_width: 1280, template_height: 720, status: 'finished', url },
    ];
    const meta = { duration: 30.5, width: 1920, height: 1080 };
    const info = { category: 'live_transcoding', meta, live_transcoding_task_list };
    return { drive_id: DRIVE, file_id: file.id, video_preview_play_info: info };
  });

  // A missing or unreadable end counts as passed, since neither 0 nor NaN is later than now.
  files.serve(server, ({ query }) => Number(query.get('until')) > Date.now());
  return server;
}

function itemOf(file: DriveFile): object {
  const { id, name, isFolder, size, changedAt, kind, parent } = file;
  // changedAt counts seconds, while Date wants milliseconds.
  const time = new Date(changedAt * 1000).toISOString();
  const common = { drive_id: DRIVE, file_id: id, parent_file_id: parent?.id, name };
  const times = { created_at: time, updated_at: time };
  if (isFolder) return { ...common, type: 'folder', ...times };
  const file_extension = name.slice(name.lastIndexOf('.') + 1);
  const category = kind === 'other' ? 'others' : kind;
  return { ...common, type: 'file', size, file_extension, category, ...times };
}
