import { type AxiosError, isAxiosError } from 'axios';
import { shortened } from './shortened';

/**
 * Takes secrets out of a text before it is logged, shown or handed to the host: out of JSON (also
 * JSON as a text inside JSON, to any depth), headers, addresses and forms. Letter case does not
 * matter. Everything that leaves the app as a log line or an error text passes here.
 *
 * `login`: the text is the body of a login request, whose `code` and `state` are secrets too. In
 * addresses of logins they are found without being told; in answers "code" is a mere number.
 */
export function maskSecrets(text: string, { login = false } = {}): string {
  return mask(text, login, 0);
}

function mask(text: string, login: boolean, depth: number): string {
  const withoutUsers = maskUsers(text.replace(PHONE, '$1****$2'));
  const withoutCodes = withoutUsers.replace(RUN, (run) => maskRun(run, depth));
  return maskNamedValues(withoutCodes, login ? LOGIN_NAMES : SECRET_NAMES);
}

/** The text of anything thrown, fit for a toast or the log. */
export function errorText(error: unknown): string {
  if (isAxiosError(error)) return requestFailure(error);
  const text = error instanceof Error ? error.message || error.name : describe(error);
  // Masked before the cut: half a secret is one too.
  return shortened(maskSecrets(text.replace(QUERY, '')));
}

/** Whoever has the whole address of a file has the file. */
const QUERY = /\?(?<=https?:\/\/[^\s?"']*\?)[^\s"']*/gi;

/** The code of a request whose server has a certificate that nobody vouches for. */
export const UNTRUSTED = 'ERR_UNTRUSTED';

/** The log of requests tells the rest. */
function requestFailure({ code, response }: AxiosError): string {
  if (response) return `服务器返回 ${response.status}`;
  if (code === UNTRUSTED) return '服务器的证书不受信任';
  return code === 'ECONNABORTED' ? '服务器没有及时回答' : '无法连接服务器';
}

export function isLoginAddress(address: string): boolean {
  return /login|oauth|authori[sz]e|accountcallback/i.test(address);
}

const MASK = '***';

/** Of a mobile number enough stays to tell two of them apart. */
const PHONE = /(?<!\d)(1[3-9]\d)\d{4}(\d{4})(?!\d)/g;

/** A secret's name may have anything in front: "oneClickLoginAccessToken", "X-Emby-Token". */
const ENDINGS =
  'authorization|blade-?auth|cookie|token|password|passwd|(?<![a-z0-9])pw|pwd|secret|api[_-]?key|' +
  'session[_-]?key|captcha|config_?info|request_?code|device_?code|auth_?code|code_?verifier';
/** … and ends at a quote, or right before its separator. */
const END = '(?<quote>\\\\*["\'])?(?<separator>\\s*(?::|=(?!=))\\s*)';
const SECRET_NAMES = new RegExp(`(?<name>${ENDINGS})${END}`, 'gi');
const LOGIN_NAMES = new RegExp(`(?<name>${ENDINGS}|(?<![a-z0-9])(?:code|state))${END}`, 'gi');

/** What may be an address with something to hide: a run without blanks and quotes, but with ?, @, %. */
const RUN = /(?<![^\s"'<>\\])[^\s"'<>\\?@%]*[?@%][^\s"'<>\\]*/g;

function maskRun(run: string, depth: number): string {
  const isLogin = run.includes('?') && isLoginAddress(run);
  const masked = isLogin ? run.replace(/([?&#](?:code|state)=)[^&#]*/gi, `$1${MASK}`) : run;
  if (!masked.includes('%')) return masked;
  return masked.replace(/=([^&#=]*%[^&#=]*)/g, (_, value) => `=${maskEncoded(value, depth + 1)}`);
}

/**
 * User and password before the "@" of an address. Nobody may have encoded them, so both can hold an
 * "@", and the password anything: what follows the colon and is no port belongs to it.
 */
const USER_IN_ADDRESS = /:\/\/(?:[^/?#:["'\s]*:(?!\s|\d{1,5}\b)[^"'\r\n]*@|[^/?#"'\s]*@)/g;

function maskUsers(text: string): string {
  if (!text.includes('@')) return text;
  // Up to the last "@" of a line there is an end for every beginning: none is looked for in vain.
  return text.replace(/[^"'\r\n]+/g, (part) => {
    const end = part.lastIndexOf('@') + 1;
    return part.slice(0, end).replace(USER_IN_ADDRESS, `://${MASK}@`) + part.slice(end);
  });
}

/** Whoever encodes a value more often than this has something to hide. */
const DEEPEST = 5;

/** A value of a query may be an address or JSON itself, written with "%22" and the like. */
function maskEncoded(encoded: string, depth: number): string {
  if (depth > DEEPEST) return MASK;
  try {
    const value = decodeURIComponent(encoded);
    const masked = mask(value, false, depth);
    return masked === value ? encoded : encodeURIComponent(masked);
  } catch {
    return encoded;
  }
}

function maskNamedValues(text: string, names: RegExp): string {
  let result = '';
  let done = 0;
  names.lastIndex = 0;
  for (let match = names.exec(text); match; match = names.exec(text)) {
    const start = match.index + match[0].length;
    const value = valueAt(text, start, match);
    if (value) {
      result += text.slice(done, value.start) + MASK;
      done = value.end;
    }
    names.lastIndex = Math.max(value?.end ?? 0, start);
  }
  return result + text.slice(done);
}

interface Span {
  start: number;
  end: number;
}

function valueAt(text: string, start: number, name: RegExpExecArray): Span | null {
  const opening = /^\\*["']/.exec(text.slice(start, start + 64))?.[0];
  if (opening) return quotedValue(text, start + opening.length, opening);
  if (text[start] === '{' || text[start] === '[') return { start, end: bracketEnd(text, start) };
  return plainValue(text, start, name);
}

/**
 * Inside JSON inside JSON a quote has backslashes of its own: one, three, seven … The value ends at
 * the next quote that has as many as the opening one; more belong to quotes within the value, or,
 * as a multiple of twice the step, to backslashes at its end.
 */
function quotedValue(text: string, start: number, opening: string): Span {
  const quote = opening.at(-1)!;
  const depth = opening.length - 1;
  for (let end = text.indexOf(quote, start); end >= 0; end = text.indexOf(quote, end + 1)) {
    let backslashes = 0;
    while (end - backslashes > start && text[end - backslashes - 1] === '\\') backslashes++;
    if (backslashes % (2 * (depth + 1)) === depth) return { start, end: end - depth };
  }
  return { start, end: text.length };
}

function bracketEnd(text: string, start: number): number {
  let open = 0;
  for (let at = start; at < text.length; at++) {
    if (text[at] === '{' || text[at] === '[') open++;
    if ((text[at] === '}' || text[at] === ']') && --open === 0) return at + 1;
  }
  return text.length;
}

/** A value without quotes: of a header, a form, an address or the text form of a record. */
function plainValue(text: string, start: number, match: RegExpExecArray): Span | null {
  const { name = '', separator = '' } = match.groups ?? {};
  const isHeader = separator.includes(':') && /authorization|auth$|cookie/i.test(name);
  const value = isHeader ? /[^\r\n"'}\\]*/y : /[^\s"'&#,;)}\]\\]*/y;
  value.lastIndex = start;
  const found = value.exec(text)![0];
  if (found === '' || /^(null|true|false|undefined)$/.test(found)) return null;
  // "Failed to refresh token: timeout" is a sentence, "Token: A Love Story.mkv" a film.
  const isSentence = separator.includes(':') && !/[\w-]/.test(text.charAt(match.index - 1));
  if (isSentence && /^token$/i.test(name) && found.length < 16) return null;
  return { start, end: start + found.length };
}

function describe(value: unknown): string {
  try {
    return typeof value === 'string' ? value : (JSON.stringify(value) ?? String(value));
  } catch {
    return String(value);
  }
}
