/*
 * Serves one folder through a JSON interface, and hands the same folder and visitors to
 * `serveWebDav`, so both sides share files and logins. A visitor signs in for a token, then lists
 * folders or asks for a single file, whose reply holds a signed address below `/p/`. Fetching that
 * address needs the signature but no token.
 */
import { randomUUID } from 'node:crypto';
import { Reply } from '../frame/reply';
import { type Call, StandinServer } from '../frame/server';
import { type SharedFile, SharedFolder } from './shared-folder';
import { type Login, Visitors } from './visitors';
import { serveWebDav } from './web-dav-side';

interface FileListOptions extends Login {
  folder: string;
  /** Its files lie on a cloud drive: their addresses lead to another host, without a login. */
  isCloud?: boolean;
}

type Answer = { code: number; message: string; data: unknown };

/**
 * A server that shows one folder twice: as a JSON file list, and as standard WebDAV below "/dav".
 * The file list always answers with HTTP status 200; `code` tells how it went.
 */
export function makeFileListServer(options: FileListOptions): StandinServer {
  const server = new StandinServer(() => failure(401, 'token is expired'));
  const folder = new SharedFolder(options.folder);
  const visitors = new Visitors(options);
  // Made anew for each server, so addresses from an earlier one are refused. It is the same for
  // every file.
  const sign = randomUUID();

  /** The path that a known visitor asks for. */
  const allowed = (call: Call): Record<string, unknown> & { path: string } => {
    if (!visitors.knows(call.headers.authorization)) {
      // Thrown rather than returned, so that the handlers that call `allowed` go no further and
      // need no check of their own.
      throw Reply.json(failure(401, 'token is invalidated'));
    }
    const body = bodyOf(call);
    // `path` comes last to replace the unchecked value from the body, so it is a string even when
    // it was left out.
    return { ...body, path: String(body.path ?? '') };
  };

  server.route('POST', '/api/auth/login', (call) => {
    const code = visitors.check(bodyOf(call));
    if (code === 200) return success({ token: visitors.newToken() });
    return failure(code, code === 401 ? 'password is incorrect' : 'too many unsuccessful sign-ins');
  });

  server.route('POST', '/api/fs/list', async (call) => {
    const { path, page, per_page } = allowed(call);
    // Asked first because reading the names in a missing folder, or in a plain file, would throw
    // instead of giving the `missing` reply.
    if (!(await folder.find(path))?.isFolder) return missing();
    const files = await folder.list(path);
    const size = Number(per_page ?? 0);
    const start = (Number(page ?? 1) - 1) * size;
    // A `per_page` that is missing or 0 gives everything. Otherwise pages count from 1:
    // `page=2&per_page=30` gives entries 30 to 59, while `total` still counts the whole folder.
    const content = (size < 1 ? files : files.slice(start, start + size)).map(listed);
    return success({
      content: content.length > 0 ? content : null,
      total: files.length,
      readme: '',
      write: true,
      provider: 'Local',
    });
  });

  server.route('POST', '/api/fs/get', async (call) => {
    const { path } = allowed(call);
    const file = await folder.find(path);
    if (!file) return missing();
    // `localhost` reaches the same computer but is another host name to the client, which is how
    // the address comes to lead elsewhere.
    const site = options.isCloud ? call.address.replace('127.0.0.1', 'localhost') : call.address;
    // Each part is encoded by itself to keep the slashes: `/a b/c.mkv` becomes `/p/a%20b/c.mkv`.
    const address = `${site}/p${path.split('/').map(encodeURIComponent).join('/')}?sign=${sign}:0`;
    return success({ ...listed(file), raw_url: file.isFolder ? '' : address, readme: '' });
  });

  server.route('GET', '/p/*', ({ params, query, headers }) => {
    // Whoever fetches a file expects contents, not JSON, so here the HTTP status is 401 as well.
    if (query.get('sign') !== `${sign}:0`) return Reply.json(failure(401, 'expired sign'), 401);
    return Reply.file(folder.realPath(params.rest ?? ''), headers);
  });

  serveWebDav(server, folder, visitors);
  return server;
}

/** JSON and forms are both read. */
function bodyOf(call: Call): Record<string, unknown> {
  // Only the beginning is compared, so a charset after the type does no harm. Anything else is
  // read as a form, and an empty body gives an empty object.
  if (call.headers['content-type']?.startsWith('application/json')) return call.json();
  return Object.fromEntries(new URLSearchParams(call.body.toString()));
}

function listed({ name, isFolder, size, modified }: SharedFile) {
  const time = modified.toISOString();
  return { name, size, is_dir: isFolder, modified: time, sign: '', thumb: '', type: +isFolder };
}

function success(data: unknown): Answer {
  return { code: 200, message: 'success', data };
}
function failure(code: number, message: string): Answer {
  return { code, message, data: null };
}
function missing(): Answer {
  return failure(500, 'failed get objs: object not found');
}
