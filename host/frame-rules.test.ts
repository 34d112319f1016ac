/*
 * Gives `frameRules` the headers of one page per row and expects one rule for each list after
 * them, so no list means no rule at all and an empty list means a rule with the app alone.
 */
import { expect, test } from 'vitest';
import { frameRules } from './frame-rules';

const app = 'http://127.0.0.1:4180';
const others = ['https://drive.test', 'https://login.drive.test', 'https://evil.test:8443'].map(
  (origin, index) => ({ origin, framed: `http://w${index}` }),
);
const csp = (rule: string) => ({ 'content-security-policy': rule });

test.each<[headers: Record<string, string>, ...allowed: (string[] | undefined)[]]>([
  [{}],
  [csp("default-src 'self'")],
  [{ 'x-frame-options': 'DENY' }, []],
  [{ 'x-frame-options': 'SameOrigin' }, ['w0']],
  [{ 'x-frame-options': 'allowall' }],
  [csp("default-src 'self'; frame-ancestors 'none'"), []],
  [{ ...csp("Frame-Ancestors 'self'"), 'x-frame-options': 'DENY' }, ['w0']],
  [csp('frame-ancestors *.drive.test'), ['w1']],
  [csp('frame-ancestors http://drive.test https://evil.test'), ['w0']],
  [csp('frame-ancestors https://evil.test:* https://login.drive.test/a'), ['w1', 'w2']],
  [csp('frame-ancestors https:, frame-ancestors drive.test:443'), ['w0', 'w1', 'w2'], ['w0']],
])('%j: a page says who may be around it', (headers, ...allowed) => {
  expect(frameRules(headers, 'https://drive.test/consent', { app, others })).toEqual(
    allowed.map((names) =>
      ['frame-ancestors', app, ...names!.map((name) => `http://${name}`)].join(' '),
    ),
  );
});
