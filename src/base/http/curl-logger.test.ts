/*
 * Runs the logger inside a real client against a test host and compares what reaches the log with
 * what was sent. The host answers with the given reply and collects log lines and requests. The
 * command of a request is logged before its answer, so `log[0]` is the command or its first piece.
 */
import { execFileSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { CurlLoggerDioInterceptor } from './curl-logger';
import { createHttpClient } from './http-client';
import { connectTestHost, type Reply } from './http-fixture';

function connect(reply: Reply = { body: {} }) {
  const { log, requests } = connectTestHost(() => reply);
  return { log, requests, client: createHttpClient([new CurlLoggerDioInterceptor()]) };
}

it('writes a plain request as the shortest command line, then the summary of its answer', async () => {
  const { client, log } = connect();
  await client.get('https://a.test/b', { params: { c: 1 } });
  expect(log).toEqual([
    'curl -i \\\n\t"https://a.test/b?c=1"',
    '=== Response [GET] https://a.test/b?c=1 ===',
    'Status: 200 ',
    '=== End Response ===',
  ]);
});

it('writes a command line that a shell takes letter by letter', async () => {
  const { client, log } = connect();
  const name = 'a"b \\ $HOME `id` $(id) \\" 中';
  await client.post('https://a.test/$x', { name }, { headers: { Cookie: 'k=1', 'X-A': '`id`' } });
  // A shell function takes the place of curl and prints its arguments one per line, so bash parses
  // the command but sends nothing.
  const script = `curl() { printf '%s\\n' "$@"; }\n${log[0]}`;
  // The skipped places are `-i`, `-X`, `-H`, `-H` and `-d`; the cookie takes up none, as it is
  // left out.
  const [, , method, , header, , type, , body, address] = execFileSync('bash', ['-c', script], {
    encoding: 'utf8',
  }).split('\n');
  expect([method, header, address]).toEqual(['POST', 'X-A: `id`', 'https://a.test/$x']);
  expect(type).toBe('Content-Type: application/json');
  expect(JSON.parse(body!)).toEqual({ name });
  expect(log[0]).not.toContain('Cookie');
});

it('logs long command lines in numbered pieces', async () => {
  const { client, log } = connect();
  const address = 'https://a.test/';
  // 13 characters surround the address.
  const frame = 'curl -i \\\n\t""'.length;
  // Makes the command 1601 characters long: two pieces of 800 and one of a single character.
  await client.get(address + 'x'.repeat(1601 - frame - address.length));
  expect(log.slice(0, 3).map((line) => line.slice(0, 12))).toEqual([
    '[chunk 1/3] ',
    '[chunk 2/3] ',
    '[chunk 3/3] ',
  ]);
  // What is left for the last piece is the closing quote.
  expect(log[2]).toBe('[chunk 3/3] "');
});

it('logs the fields of a form but sends all of it', async () => {
  const { client, log, requests } = connect();
  const form = new FormData();
  form.append('kind', 'log');
  form.append('file', new Blob(['content']), 'a.zip');
  await client.post('https://a.test/', form);
  expect(log[0]).toContain('-d "{\\"kind\\":\\"log\\"}"');
  // The `s` flag lets the dots run across the line breaks between the parts of the form.
  expect(requests[0]!.text).toMatch(/name="kind".*log.*filename="a.zip".*content/s);
  expect(requests[0]!.headers!['Content-Type']).toMatch(/^multipart\/form-data; boundary=/);
});

it('logs a failure in detail, without secrets and without the end of a long answer', async () => {
  // One character over the limit, so the cut must show.
  const { client, log } = connect({ status: 500, body: 'e'.repeat(501) });
  const request = client.post(
    'https://a.test/weChat/login?refresh_token=hidden',
    { code: 'hidden', captcha: 'hidden', phone: '1' },
    { headers: { Authorization: 'Basic hidden', 'X-Emby-Authorization': 'A="b", Token="hidden"' } },
  );
  // Logging must not swallow the failure: the caller still gets it with its response.
  await expect(request).rejects.toMatchObject({ response: { status: 500 } });
  expect(log).toContain(`data: ${'e'.repeat(500)}...`);
  expect(log).toContain('statusCode: 500');
  expect(log).toContain('data: {"code":"***","captcha":"***","phone":"1"}');
  // The same word stands for each secret in address, body and headers, so one search covers them.
  expect(log.join('\n')).not.toContain('hidden');
});
