/*
 * Builds a server that lists folders by id, describes files with the folders around them, and
 * gives out download and playback addresses. Apart from sign-in and the contents, its drive
 * requests go through `forUser`, which wants a bearer token. A listing or description supplies a
 * pick code, the address requests turn it back into a file, and the address then works only for
 * the User-Agent that asked for it.
 */
import { DriveTokens } from '../backend/drive-tokens';
import { type Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { type DriveFile, DriveFiles, inOrder, signInPage } from './drive-files';

/**
 * Ids are this base plus a running number, far above 2^53, so they are reckoned as BigInt.
 * Changing it shifts every id but no pick code, since those hold only the distance from it.
 */
const FIRST_ID = 3_100_000_000_000_000_000n;
const EXPIRED = { state: false, code: 40140125, message: 'access_token 无效', data: [] };
const MISSING = { state: false, code: 430004, message: '文件不存在或已删除', data: [] };

const orders = { file_name: 'name', user_utime: 'time', file_size: 'size' } as const;

/** The 115 drive: a folder may hold many pages, and links belong to whoever asked for them. */
export function makePan115(store: Store): StandinServer {
  const tokens = new DriveTokens(store);
  const server = new StandinServer(() => EXPIRED);
  const files = new DriveFiles('0', (number) => `${FIRST_ID + BigInt(number)}`);
  const agentOf = ({ headers }: Call) => headers['user-agent'] ?? '';

  const forUser = (method: string, path: string, answer: (call: Call) => unknown) =>
    server.route(method, path, (call) => {
      const token = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1] ?? '';
      return tokens.holds('115', token) ? answer(call) : EXPIRED;
    });
  // The reverse of `codeOf`: the code is the running number in base 36. File number 37 has the
  // code `11`, which is read back as 37 and added to `FIRST_ID`.
  const withCode = (code: string) => files.find(`${FIRST_ID + BigInt(Number.parseInt(code, 36))}`);

  server.route('GET', '/open/authorize', (call) => signInPage('115', call));

  forUser('GET', '/open/user/info', () =>
    success({ user_id: '100001', user_name: '影迷115', user_face_s: '', vip_info: {} }),
  );

  forUser('GET', '/open/ufile/files', ({ query }) => {
    const folder = files.find(query.get('cid') ?? '0');
    if (!folder) return MISSING;
    const offset = Number(query.get('offset') ?? 0);
    // At most 1150 entries come at once, whatever was asked for, and the reply repeats the limit
    // actually used.
    const limit = Math.min(Number(query.get('limit') ?? 20), 1150);
    const isOwnOrder = query.get('custom_order') === '1';
    // `o` and `asc` count only with `custom_order=1`; otherwise the order is by name, ascending.
    // An unknown `o` also falls back to the name.
    const field = isOwnOrder ? orders[(query.get('o') ?? '') as 'file_name'] : 'name';
    const all = inOrder(folder.children, field ?? 'name', isOwnOrder && query.get('asc') === '0');
    // Folders are taken out before the page is cut, so `offset` and `count` refer to what is
    // shown. With 3 folders and 10 files, `count` is 10 unless `show_dir=1`.
    const shown = query.get('show_dir') === '1' ? all : all.filter((file) => !file.isFolder);
    const page = shown.slice(offset, offset + limit).map(entryOf);
    return { ...success(page), count: shown.length, offset, limit, cid: BigInt(folder.id) };
  });

  forUser('GET', '/open/folder/get_info', ({ query }) => {
    const file = files.find(query.get('file_id') ?? '');
    if (!file) return MISSING;
    const pick_code = file.isFolder ? '' : codeOf(file);
    const about = { file_id: file.id, file_name: file.name, pick_code, size_byte: file.size };
    // The root is included, with id 0 and an empty name, so a file in `/a/b` gets three entries:
    // the root, `a` and `b`.
    const paths = foldersAround(file).map(({ id, name }) => ({
      file_id: BigInt(id),
      file_name: name,
    }));
    return success({ ...about, count: '1', folder_count: '0', file_category: '1', paths });
  });

  forUser('POST', '/open/ufile/downurl', (call) => {
    // The body is read as a form, not as JSON.
    const code = new URLSearchParams(call.body.toString()).get('pick_code') ?? '';
    const file = withCode(code);
    if (!file) return MISSING;
    // The asker's User-Agent is written into the address, encoded because it usually holds spaces
    // and slashes. The check at `files.serve` compares it with the header of whoever fetches.
    const url = `${call.address}/files/${file.id}?for=${encodeURIComponent(agentOf(call))}`;
    const link = { file_name: file.name, file_size: file.size, pick_code: code, url: { url } };
    return success({ [file.id]: link });
  });

  forUser('GET', '/open/video/play', (call) => {
    const file = withCode(call.query.get('pick_code') ?? '');
    if (!file) return MISSING;
    const url = `${call.address}/files/${file.id}?for=${encodeURIComponent(agentOf(call))}`;
    const stream = {
      url: `${url}&definition=3`,
      height: 720,
      width: 1280,
      definition: 3,
      title: '高清',
      definition_n: 3,
    };
    // Both qualities lead to the same file; only the first address has `definition` added to it.
    const video_url = [
      stream,
      { ...stream, url, definition: 100, definition_n: 100, title: '原画' },
    ];
    return success({ file_id: file.id, file_name: file.name, video_url, multitrack_list: [] });
  });

  files.serve(server, (call) => call.query.get('for') === agentOf(call));
  return server;
}

/** The outermost first. */
function foldersAround({ parent }: DriveFile): DriveFile[] {
  // The recursion ends at the root, whose own result is empty.
  return parent ? [...foldersAround(parent), parent] : [];
}

const success = (data: unknown) => ({ state: true, code: 0, message: '', data });

/** The code under which a file is handed out. */
const codeOf = ({ id }: DriveFile) => Number(BigInt(id) - FIRST_ID).toString(36);

/**
 * `ico` is the part after the last dot. A name without a dot gives the whole name, because
 * `lastIndexOf` returns -1 and the slice then begins at 0.
 */
function entryOf(file: DriveFile): object {
  const { id, name, isFolder, size, changedAt, kind, parent } = file;
  return {
    fid: id,
    pid: parent?.id,
    fc: isFolder ? '0' : '1',
    fn: name,
    pc: isFolder ? '' : codeOf(file),
    fs: size,
    uppt: changedAt,
    upt: changedAt,
    ico: isFolder ? '' : name.slice(name.lastIndexOf('.') + 1),
    isv: Number(kind === 'video'),
    play_long: kind === 'video' ? 30.5 : undefined,
  };
}
