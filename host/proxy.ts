import { pipeline } from 'node:stream/promises';
import { awake } from './awake';
import { requestOutside, toWireText } from './outside';
import type { MediaAddress } from './player/media-source';
import type { HostServer } from './service';
import { isShareAddress } from './shares/share-address';
import type { Shares } from './shares/shares';

const passedOn = ['range', 'if-range', 'if-none-match', 'if-modified-since', 'accept'];
const passedBack = [
  'content-type',
  'content-length',
  'content-range',
  'accept-ranges',
  'cache-control',
  'expires',
  'etag',
  'last-modified',
];

/** For how long a page may keep a picture whose server says nothing about it; in seconds. */
const THIRTY_DAYS = 30 * 24 * 60 * 60;

/** Pictures and films of other servers and shares, with headers that a page cannot send by itself. */
export function serveProxy(server: HostServer, shares: Shares): void {
  server.http('/proxy/', async (request, response) => {
    const control = new AbortController();
    response.on('close', () => control.abort());
    try {
      const code = (request.url ?? '').slice('/proxy/'.length).replace(/[?#].*$/s, '');
      const address: MediaAddress = JSON.parse(Buffer.from(code, 'base64url').toString());
      const { url, headers, secretHeaders } = address;
      if (isShareAddress(url)) {
        response.setHeader('content-security-policy', 'sandbox');
        await shares.send(url, request, response);
        return;
      }
      const asked = passedOn.flatMap((name) => {
        const value = request.headers[name];
        return value === undefined ? [] : [[name, String(value)]];
      });
      const answer = await requestOutside({
        method: request.method === 'HEAD' ? 'HEAD' : 'GET',
        url,
        // Packed bytes would not fit the lengths and ranges that are passed back.
        headers: { 'accept-encoding': 'identity', ...Object.fromEntries(asked), ...headers },
        secretHeaders,
        timeout: 30_000,
        pausesAllowed: true,
        signal: control.signal,
      });
      for (const name of passedBack) {
        const value = answer.headers[name];
        const packed = name === 'content-length' && answer.headers['content-encoding'];
        if (value !== undefined && !packed) response.setHeader(name, toWireText(value));
      }
      const { 'cache-control': rule, expires, 'content-type': type } = answer.headers;
      if (answer.status === 200 && !rule && !expires && `${type}`.startsWith('image/')) {
        response.setHeader('cache-control', `private, max-age=${THIRTY_DAYS}`);
      }
      response.setHeader('content-security-policy', 'sandbox');
      response.writeHead(answer.status);
      await pipeline(awake(answer.body), response);
    } catch {
      // The picture's or player's own error event tells the page.
      if (response.headersSent) response.destroy();
      else response.writeHead(502).end();
    }
  });
}
