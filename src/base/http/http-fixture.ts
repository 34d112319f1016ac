import { setHost } from '../../host/current';
import type { HttpRequest } from '../../host/host';
import { MemoryHost, type MemoryHostOptions } from '../../host/memory-host';

export interface SentRequest extends HttpRequest {
  /** The body as text. */
  text: string;
}
export interface Reply {
  status?: number;
  headers?: Record<string, string>;
  /** A text as it is, anything else as JSON. */
  body?: unknown;
}

/** For tests: a host that answers requests with `reply` and keeps what was asked and logged. */
export function connectTestHost(
  reply: (request: SentRequest) => Reply | Promise<Reply>,
  options: MemoryHostOptions = {},
) {
  const requests: SentRequest[] = [];
  const log: string[] = [];
  const host = new MemoryHost({
    ...options,
    http: async (request) => {
      const body = request.body ?? '';
      const text = typeof body === 'string' ? body : new TextDecoder().decode(body);
      requests.push({ ...request, text });
      const { body: answer = '', ...head } = await reply({ ...request, text });
      const content = typeof answer === 'string' ? answer : JSON.stringify(answer);
      return { ...head, body: new TextEncoder().encode(content) };
    },
  });
  host.handle('velmora_player', (method, args) => {
    if (method === 'clearLog') log.length = 0;
    else log.push((args as { log: string }).log);
  });
  setHost(host);
  return { host, requests, log };
}
