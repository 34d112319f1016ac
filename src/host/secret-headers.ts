/** Only what says who asks goes on to other hosts: any other header may hold a login. */
export function secretsAmong(headers: Readonly<Record<string, string>>): string[] {
  return Object.keys(headers).filter((name) => !/^(user-agent|referer)$/i.test(name));
}
