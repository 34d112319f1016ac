/*
 * Serves a shared folder over WebDAV: PROPFIND describes a file, or a folder with what it lists,
 * as one XML document, and GET sends the file itself. Both handlers run inside one wrapper, which
 * puts the login to the visitors on every request before the path is looked up. A refused login
 * leaves as a thrown reply, which the server sends like a returned one.
 */
import { Reply } from '../frame/reply';
import type { Call, StandinServer } from '../frame/server';
import type { SharedFile, SharedFolder } from './shared-folder';
import type { Visitors } from './visitors';

const TOP = '/dav';

/** Standard WebDAV as plain servers speak it: no display names, dates of HTTP, 405 anywhere else. */
export function serveWebDav(server: StandinServer, folder: SharedFolder, visitors: Visitors): void {
  const forVisitors =
    (answer: (path: string, call: Call) => unknown) =>
    (call: Call): unknown => {
      const code = visitors.check(basicLogin(call));
      if (code !== 200) throw new Reply(code, null, { 'www-authenticate': 'Basic realm="files"' });
      // The mount path goes first, then the escapes: "/dav/a%20b" becomes "/a b", and "/dav" alone
      // an empty path.
      return answer(decodeURIComponent(call.path.slice(TOP.length)), call);
    };

  const propfind = forVisitors(async (path) => {
    const file = await folder.find(path);
    if (!file) return new Reply(404, 'Not Found');
    // The slash at the end is dropped because `response` adds one for folders; "/dav/a/" would
    // otherwise end in two.
    const own = response(`${TOP}${path}`.replace(/\/$/, ''), file);
    const inside = file.isFolder ? await folder.list(path) : [];
    const others = inside.map((each) =>
      response(`${TOP}${path}`.replace(/\/?$/, `/${each.name}`), each),
    );
    const xml = `<D:multistatus xmlns:D="DAV:">${[own, ...others].join('\n')}</D:multistatus>`;
    const head = '<?xml version="1.0" encoding="utf-8"?>\n';
    return new Reply(207, head + xml, { 'content-type': 'text/xml; charset="utf-8"' });
  });
  const get = forVisitors((path, { headers }) => Reply.file(folder.realPath(path), headers));

  for (const path of [TOP, `${TOP}/*`]) {
    server.route('PROPFIND', path, propfind);
    server.route('GET', path, get);
  }
  const page = '<html><body><h1>405 Not Allowed</h1></body></html>';
  // The server tries routes in the order they were added, so this catch-all must stay behind the
  // PROPFIND routes above.
  server.route('PROPFIND', '*', () => new Reply(405, page, { 'content-type': 'text/html' }));
}

function basicLogin({ headers }: Call) {
  const code = /^Basic (.*)$/.exec(headers.authorization ?? '')?.[1] ?? '';
  // Only the first colon separates: "films:x:y" gives the password "x:y".
  const [username, ...password] = Buffer.from(code, 'base64').toString().split(':');
  return { username, password: password.join(':') };
}

function response(path: string, { isFolder, size, modified }: SharedFile): string {
  // Encoded part by part, so that the slashes in between survive.
  const href = path.split('/').map(encodeURIComponent).join('/') + (isFolder ? '/' : '');
  const kind = isFolder ? '<D:collection/>' : '';
  const length = isFolder ? '' : `<lp1:getcontentlength>${size}</lp1:getcontentlength>`;
  return `<D:response xmlns:lp1="DAV:" xmlns:g0="DAV:"><D:href>${href.replaceAll('&', '&amp;')}</D:href>
<D:propstat><D:prop><lp1:resourcetype>${kind}</lp1:resourcetype>${length}
<lp1:getlastmodified>${modified.toUTCString()}</lp1:getlastmodified></D:prop>
<D:status>HTTP/1.1 200 OK</D:status></D:propstat>
<D:propstat><D:prop><g0:displayname/></D:prop><D:status>HTTP/1.1 404 Not Found</D:status></D:propstat>
</D:response>`;
}
