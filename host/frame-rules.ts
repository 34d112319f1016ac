type Headers = Readonly<Record<string, string>>;

interface Place {
  /** As it is outside. */
  readonly origin: string;
  /** What the browser calls it here. */
  readonly framed: string;
}

/**
 * Which pages may show this one in a frame, as rules for the browser. A page names them as they are
 * outside; here they have other names, and the app is always around them all. Without the rules a
 * hostile page could lay its own picture over a button that says yes.
 */
export function frameRules(
  headers: Headers,
  page: string,
  { app, others }: { readonly app: string; readonly others: readonly Place[] },
): string[] {
  return ancestorsOf(headers).map((sources) => {
    const named = others.filter(({ origin }) =>
      sources.some((source) => isMeant(source, new URL(origin), new URL(page))),
    );
    return `frame-ancestors ${[app, ...named.map(({ framed }) => framed)].join(' ')}`;
  });
}

/** The lists of a page, all of which count. */
function ancestorsOf(headers: Headers): string[][] {
  const policies = (headers['content-security-policy'] ?? '').split(',');
  const lists = policies.flatMap((policy) => {
    const rules = policy.split(';').map((rule) => rule.trim().toLowerCase().split(/\s+/));
    return rules.filter(([name]) => name === 'frame-ancestors').map(([, ...sources]) => sources);
  });
  if (lists.length > 0) return lists;
  // The older way counts only without the newer one.
  const older = (headers['x-frame-options'] ?? '').toLowerCase();
  if (/\bdeny\b/.test(older)) return [[]];
  return /\bsameorigin\b/.test(older) ? [["'self'"]] : [];
}

/** `*`, `'self'`, `https:`, `*.drive.test`, `https://drive.test:*` … */
function isMeant(source: string, origin: URL, page: URL): boolean {
  if (source === '*') return true;
  if (source === "'self'") return origin.origin === page.origin;
  if (/^[a-z][a-z\d+.-]*:$/.test(source)) return source === origin.protocol;
  const [, protocol = page.protocol, name = '', port = ''] =
    /^(?:([a-z][a-z\d+.-]*:)\/\/)?([^:/]+)(?::(\d+|\*))?(?:\/|$)/.exec(source) ?? [];
  // A page that has moved to https since is meant, too.
  const isProtocol = protocol === origin.protocol || origin.protocol === 'https:';
  const isName = name.startsWith('*.')
    ? origin.hostname.endsWith(name.slice(1))
    : name === origin.hostname;
  return isProtocol && isName && (port === '*' || portOf(port, protocol) === origin.port);
}

/** As addresses have it: "" for the usual one. */
function portOf(port: string, protocol: string): string {
  const isUsual = port === (protocol === 'https:' ? '443' : '80');
  return isUsual ? '' : port;
}
