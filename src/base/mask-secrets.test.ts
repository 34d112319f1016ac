import { describe, expect, it } from 'vitest';
import { errorText, maskSecrets } from './mask-secrets';

const S = 's3cr3t-Value/9+x==';
const json = (value: unknown) => JSON.stringify(value);

/** Every text holds the secret somewhere. */
const texts: [string, string][] = [
  ['header line', `-H "Authorization: Basic ${S}"`],
  ['header in another case', `BLADE-AUTH: bearer ${S}`],
  ['media server header', `X-Emby-Authorization: MediaServer Client=app, Token=${S}`],
  ['media server token', `x-emby-token: ${S}`],
  ['header map', json({ Authorization: `Bearer ${S}`, cookie: `UID=1; SEID=${S}` })],
  ['cookie', `cookie: UID=1; SEID=${S}`],
  ['set-cookie', `Set-Cookie: SEID=${S}; Path=/`],
  ['answer of a login', json({ data: { access_token: S, refresh_token: S, expires_in: 7 } })],
  ['camel case', json({ accessToken: S, refreshToken: S, oneClickLoginAccessToken: S })],
  ['passwords', json({ password: S, Pw: S, PASSWORD: S })],
  ['keys', json({ ApiKey: S, api_key: S, client_secret: S, publicCloudClientSecret: S })],
  ['codes', json({ captcha: S, requestCode: S, device_code: S, authCode: S })],
  ['source account', json({ type: 'smb', configInfo: json({ host: 'nas', user: S }) })],
  ['source account as an object', json({ configInfo: { host: 'nas', more: [{ user: S }] } })],
  ['JSON in JSON', json({ data: json({ password: `a"b\\${S}`, x: 1 }) })],
  ['JSON in JSON in JSON', json({ a: json({ b: json({ password: `"\\${S}"\\` }) }) })],
  ['JSON cut off', json({ password: S }).slice(0, -2)],
  ['text of a record', `{id: 1, accessToken: ${S}, name: x}`],
  ['query', `https://a.test/p?x=1&access_token=${encodeURIComponent(S)}&api_key=${S}&token=${S}`],
  ['form', `grant_type=password&password=${encodeURIComponent(S)}`],
  ['address with a user', `GET smb://me:${S.replaceAll('/', '')}@nas/films`],
  ['address with an unencoded password', `webdav: http://me:p@/${S}@nas:5005/films`],
  ['address with a mail address as user', `smb://me@mail.test:${S.replace('/', '')}@nas/films`],
  ['address with blanks in the password', `smb://me:my ?#${S}@nas/films`],
  ['address in a query', `https://a.test/?to=${encodeURIComponent(`https://me:${S}@nas/`)}`],
  ['JSON in a query', `/set?value=${encodeURIComponent(json({ password: S }))}`],
  ['login address', `/accountCallBack/115getAccessToken?state=${S}&code=${S}`],
  ['login page', `Failed: https://drive.test/oauth/callback?code=${S}&state=${S}#x`],
  ['token in a sentence', `token: ${S}`],
];

describe('masking', () => {
  it.each(texts)('takes the secret out of: %s', (_what, text) => {
    const masked = maskSecrets(text);
    expect(masked).not.toContain('s3cr3t');
    expect(masked).toContain('***');
    expect(maskSecrets(masked)).toBe(masked);
    // Texts are often quoted once more on their way to the log.
    expect(maskSecrets(json({ message: text }))).not.toContain('s3cr3t');
    expect(errorText(new Error(text))).not.toContain('s3cr3t');
  });

  it('leaves no query in the text of an error: it may open a file', () => {
    const error = new Error('cannot open "https://files.test/a.mkv?sign=1&t=2": 403');
    expect(errorText(error)).toBe('cannot open "https://files.test/a.mkv": 403');
  });

  it('knows the codes in the body of a login', () => {
    const body = json({ code: S, state: S, appKey: 'x' });
    expect(maskSecrets(body, { login: true })).toBe('{"code":"***","state":"***","appKey":"x"}');
  });

  it('leaves everything else as it is', () => {
    const harmless = [
      json({ code: 200, state: 1, msg: 'ok', data: { expires_in: 5, token_type: 'bearer' } }),
      json({ access_token: null, next: [1, 2] }),
      'Failed to refresh token: Error: timeout',
      'token: 200',
      'https://nas.test:5006/films/a@b.mkv?state=open&code=7',
      'http://nas: refused, ask a@b; http://nas:80, http://[::1]:80/a@b, smb://nas/a:b@c',
      'accessToken=true, refreshToken=false',
      '=== token === null ===',
      'local://电影/Token: A Love Story.mkv',
      '大小 1234567890123, 时间 1766630000000',
    ];
    for (const text of harmless) expect(maskSecrets(text)).toBe(text);
  });

  it('hides the middle of phone numbers', () => {
    expect(maskSecrets('{"phone":"13812345678"}')).toBe('{"phone":"138****5678"}');
  });

  it('keeps what stands around a secret', () => {
    expect(maskSecrets(json({ a: json({ password: 'x"\\', b: 2 }), c: 3 }))).toBe(
      json({ a: json({ password: '***', b: 2 }), c: 3 }),
    );
    expect(maskSecrets('http://u:p@nas/x?token=1&y=2')).toBe('http://***@nas/x?token=***&y=2');
  });

  it('takes a long text in its stride', () => {
    const long = json({ data: 'Ab9'.repeat(300_000), items: Array(20_000).fill({ token: 'x' }) });
    const begin = performance.now();
    maskSecrets(long);
    expect(performance.now() - begin).toBeLessThan(1500);
  });
});
