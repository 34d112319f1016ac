import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join, posix } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { contentType } from './content-type';
import { layerTag } from './layer-script';

const compressible = /^(text\/|application\/(javascript|json|wasm)|image\/svg)/;

/** Serves the built app. Names of its parts hold a hash, so that only the page itself can change. */
export function servePageFiles(folder: string) {
  const compressed = new Map<string, Promise<Buffer>>();

  async function compress(path: string, encoding: 'br' | 'gzip', data: Buffer): Promise<Buffer> {
    const key = `${encoding} ${path}`;
    let result = compressed.get(key);
    if (!result) {
      result =
        encoding === 'gzip'
          ? promisify(gzip)(data)
          : promisify(brotliCompress)(data, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } });
      compressed.set(key, result);
    }
    return result;
  }

  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const path = pagePath(request.url ?? '/');
    const data = path && (await readFile(join(folder, path)).catch(() => null));
    if (!path || !data) {
      response.writeHead(404, { 'content-type': 'text/plain; charset=utf-8' }).end('Not found');
      return;
    }
    const type = contentType(path);
    const headers: Record<string, string | number> = {
      'content-type': type,
      'cache-control': path.startsWith('/assets/')
        ? 'public, max-age=31536000, immutable'
        : 'no-cache',
      vary: 'accept-encoding',
    };
    const accepted = String(request.headers['accept-encoding'] ?? '');
    const encoding = accepted.includes('br') ? 'br' : accepted.includes('gzip') ? 'gzip' : null;
    let body: Buffer = path === '/index.html' ? addLayer(data) : data;
    // The page itself may be built anew while the host runs; it is small and sent as it is.
    if (encoding && compressible.test(type) && path.startsWith('/assets/')) {
      headers['content-encoding'] = encoding;
      body = await compress(path, encoding, data);
    }
    headers['content-length'] = body.length;
    response.writeHead(200, headers).end(request.method === 'HEAD' ? undefined : body);
  };
}

function addLayer(page: Buffer): Buffer {
  return Buffer.from(String(page).replace('</head>', `${layerTag}</head>`));
}

/** Null for anything that could lead out of the folder: only a path from its root cannot. */
function pagePath(url: string): string | null {
  try {
    const asked = decodeURIComponent(url.replace(/[?#].*$/s, ''));
    if (!asked.startsWith('/') || /[\0\\]/.test(asked)) return null;
    const path = posix.normalize(asked);
    return path.endsWith('/') ? `${path}index.html` : path;
  } catch {
    return null;
  }
}
