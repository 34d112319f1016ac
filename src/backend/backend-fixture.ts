import { setHost } from '../host/current';
import type { Host, HttpRequest, HttpResponse } from '../host/host';

export interface SentRequest extends HttpRequest {
  text: string;
}
type Reply = { status?: number; body?: unknown } | Error;

export const testSettings = {
  accountApiAddress: 'https://account.test',
  mediaApiAddress: 'https://media.test',
  logServerAddress: 'https://logs.test',
  accountAppKey: '57190824',
  accountSigningKey: '8c1f5e7a0b3d9f2e6a4c8b1d7e0f3a5c',
  backendCredential: 'YmFja2VuZA==',
  scanLoginCredential: 'c2Nhbg==',
  scanCodeClientSecret: 'some_secretword',
  tenantId: '7438160925317648052',
  signSalt: 'e9a7c3b1f5d8e2a0c6b4f9d1e7a3c5b8',
  logAppKey: '0123456789abcdef0123456789abcdef',
};

/**
 * A host that answers requests with `reply`, keeps what was asked and what was logged. Further
 * parts of the host (preferences, device …) are handed in by the test that needs them.
 */
export function connectTestHost(
  reply: (request: SentRequest) => Reply | Promise<Reply>,
  parts: Partial<Host> = {},
) {
  const requests: SentRequest[] = [];
  const log: string[] = [];
  async function request(asked: HttpRequest): Promise<HttpResponse> {
    const body = asked.body ?? '';
    const text = typeof body === 'string' ? body : new TextDecoder().decode(body);
    const sent = { ...asked, text };
    requests.push(sent);
    const answer = await reply(sent);
    if (answer instanceof Error) throw answer;
    const content = typeof answer.body === 'string' ? answer.body : JSON.stringify(answer.body);
    return {
      status: answer.status ?? 200,
      statusText: '',
      headers: { 'content-type': 'application/json' },
      body: new TextEncoder().encode(content ?? ''),
      url: asked.url,
    };
  }
  const channel = {
    invoke: async (_method: string, args: { log: string }) => void log.push(args.log),
    setHandler: () => {},
  };
  setHost({
    http: { request, address: (url: string) => url },
    methodChannel: () => channel,
    settings: testSettings,
    ...parts,
  } as unknown as Host);
  return { requests, log };
}
