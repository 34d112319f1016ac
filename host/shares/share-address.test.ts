import { expect, test } from 'vitest';
import { readShareAddress } from './share-address';

test('reads addresses whose logins and names hold signs of their own', () => {
  const cases: [
    url: string,
    host: string,
    port: number | null,
    path: string,
    passwords: string[],
  ][] = [
    ['smb://;:@nas/films/a.mkv', 'nas', null, '/films/a.mkv', ['']],
    ['smb://home;anna:p@ss; #1@nas:4450//a/b@c;d:e@f', 'nas', 4450, '//a/b@c;d:e@f', ['p@ss; #1']],
    ['smb://;anna:p%40ss%3b/1@[fe80::1]:445/a', 'fe80::1', 445, '/a', ['p@ss;/1', 'p%40ss%3b/1']],
    ['smb://;anna:100%@nas/a', 'nas', null, '/a', ['100%']],
    ['smb://nas/a@b;c:d@e/f', 'nas', null, '/a@b;c:d@e/f', ['']],
    ['nfs://fe80::1/影视 #1/a?b.mkv', 'fe80::1', null, '/影视 #1/a?b.mkv', []],
  ];
  for (const [url, host, port, path, passwords] of cases) {
    const address = readShareAddress(url);
    expect(address).toMatchObject({ place: { host, port }, path });
    const logins = address.kind === 'smb' ? address.logins : [];
    expect(logins.map(({ password }) => password)).toEqual(passwords);
  }
  expect(() => readShareAddress('smb://')).toThrow('地址无法识别');
});
