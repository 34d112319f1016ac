/*
 * Turns what passes through a client's interceptor chain into log lines. A request becomes one
 * curl command, which `logCommand` cuts into pieces; an answer gives a short summary; a failure
 * repeats its command, if it has a request, and then lists what `errorDetail` gathers. Request,
 * answer and error are handed on as the same objects. Trouble in building the text is caught and
 * logged, so it does not fail the exchange itself.
 */
import { isAxiosError } from 'axios';
import { logcatd, logcate } from '../../host/log';
import { toJsonText } from '../json';
import { errorText, isLoginAddress, maskSecrets } from '../mask-secrets';
import { shortened } from '../shortened';
import { fullAddress } from './addresses';
import type { HttpAnswer, HttpInterceptor, HttpRequestConfig } from './http-client';

const PIECE = 800;
/**
 * Applies to answers that are text; decoded JSON is logged at full length.
 */
const LONGEST_BODY = 500;

/**
 * Writes each exchange into the host's log: the request as a command line that a developer can run
 * again, a failure in detail, and no secret. It only looks; nothing passes on changed.
 */
export class CurlLoggerDioInterceptor implements HttpInterceptor {
  onRequest(request: HttpRequestConfig): HttpRequestConfig {
    logCommand(request);
    return request;
  }

  onResponse(answer: HttpAnswer): HttpAnswer {
    try {
      const method = (answer.config.method ?? 'get').toUpperCase();
      logcatd(`=== Response [${method}] ${fullAddress(answer.config)} ===`);
      logcatd(`Status: ${answer.status} ${answer.statusText}`);
      logcatd('=== End Response ===');
    } catch (error) {
      logcate(`unable to print response data: ${errorText(error)}`);
    }
    return answer;
  }

  onError(error: unknown): never {
    // Outside the `try` below because `logCommand` catches its own errors.
    if (isAxiosError(error) && error.config) logCommand(error.config);
    try {
      // The list is complete before its first line is logged, so an error while gathering leaves
      // no half-written detail.
      for (const line of errorDetail(error)) logcate(line);
    } catch (failure) {
      const { stack = '' } = failure as Error;
      logcate(`CurlLoggerDioInterceptor _logErrorDetail failed: ${errorText(failure)}\n${stack}`);
    }
    // Returning here would make axios treat the failure as an answer.
    throw error;
  }
}

function logCommand(request: HttpRequestConfig): void {
  try {
    const command = commandLine(request);
    // 1601 characters give 3 pieces. The command starts with "curl -i", so there is at least one.
    const count = Math.ceil(command.length / PIECE);
    for (let index = 0; index < count; index++) {
      const piece = command.slice(index * PIECE, (index + 1) * PIECE);
      // A command in one piece gets no prefix and can be pasted as it stands.
      logcatd(count === 1 ? piece : `[chunk ${index + 1}/${count}] ${piece}`);
    }
  } catch (error) {
    logcate(`This request cannot be written as a command line: ${errorText(error)}`);
  }
}

function commandLine(request: HttpRequestConfig): string {
  const address = fullAddress(request);
  const method = (request.method ?? 'get').toUpperCase();
  const parts = ['curl -i'];
  if (method !== 'GET') parts.push(`-X ${method}`);
  for (const [name, value] of headersOf(request)) {
    if (name !== 'Cookie') parts.push(`-H ${quoted(`${name}: ${value}`)}`);
  }
  if (request.data !== null && request.data !== undefined) {
    // Masked before quoting, because the backslashes that `quoted` adds would change the JSON that
    // the masking looks at.
    const body = maskSecrets(bodyText(request.data), { login: isLoginAddress(address) });
    parts.push(`-d ${quoted(body)}`);
  }
  parts.push(quoted(maskSecrets(address)));
  // A backslash at the end of a line makes the shell read on, so the lines form one command.
  return parts.join(' \\\n\t');
}

/** A shell takes the text between these quotes letter by letter and runs nothing in it. */
function quoted(text: string): string {
  // These four characters keep a meaning inside double quotes: `$x` becomes `\$x`.
  return `"${text.replace(/["\\$`]/g, '\\$&')}"`;
}

/** Values are masked one by one here, where it is known where each of them ends. */
function headersOf(request: HttpRequestConfig): [string, string][] {
  return Object.entries(request.headers?.toJSON() ?? {}).map(([name, value]) => {
    // As a small JSON object, name and value stay together and quotes within the value are
    // escaped, so `A="b", Token="hidden"` does not seem to end at its first quote.
    const masked = JSON.parse(maskSecrets(JSON.stringify({ [name]: String(value) })));
    return [name, masked[name]];
  });
}

/** Of a multipart form the text fields only: files stay out of the log. */
function bodyText(body: unknown): string {
  if (typeof body === 'string') return body;
  if (body instanceof URLSearchParams) return body.toString();
  if (body instanceof Uint8Array) return `[${body.length} bytes]`;
  // Of several text fields with the same name, the last one is logged.
  return toJsonText(body instanceof FormData ? Object.fromEntries(textFields(body)) : body);
}

function textFields(form: FormData): [string, string][] {
  return [...form.entries()].filter((field): field is [string, string] => {
    return typeof field[1] === 'string';
  });
}

function errorDetail(error: unknown): string[] {
  // Errors of other kinds have neither request nor response here, so both sections below are
  // skipped.
  const { config: request, response, code } = isAxiosError(error) ? error : {};
  const { message, stack = '', cause } = error as Error;
  const lines = [
    '--- HTTP error ---',
    `type: ${code ?? 'unknown'}`,
    `message: ${message || '(null)'}`,
  ];
  // The cause, where there is one, tells more than the error wrapped around it.
  lines.push(`error: ${errorText(cause ?? error)}`);
  lines.push(...stack.split('\n').map((line) => `stackTrace: ${line}`));
  if (request) lines.push(...requestDetail(request));
  if (response) lines.push(...responseDetail(response));
  return [...lines, '--- End of HTTP error ---'];
}

function requestDetail(request: HttpRequestConfig): string[] {
  const address = fullAddress(request);
  const login = isLoginAddress(address);
  const lines = [
    '--- Request ---',
    `method: ${(request.method ?? 'get').toUpperCase()}`,
    `uri: ${address}`,
    `path: ${request.url}`,
    `queryParameters: ${maskSecrets(toJsonText(request.params ?? {}), { login })}`,
  ];
  const headers = headersOf(request);
  if (headers.length > 0) lines.push(`headers: ${toJsonText(Object.fromEntries(headers))}`);
  const { data } = request;
  // A form is counted by its text fields; their values are in the command logged before.
  if (data instanceof FormData) {
    lines.push(`data: [FormData fields: ${textFields(data).length}]`);
  } else if (data !== null && data !== undefined) {
    lines.push(`data: ${maskSecrets(bodyText(data), { login })}`);
  }
  return lines;
}

function responseDetail(response: HttpAnswer): string[] {
  const lines = [
    '--- Response ---',
    `statusCode: ${response.status}`,
    `statusMessage: ${response.statusText}`,
  ];
  // Empty text, null, 0 and false add no data line.
  const { data } = response;
  if (typeof data === 'string' && data !== '') {
    // Masked before the cut: half a secret is one too.
    lines.push(`data: ${shortened(maskSecrets(data), LONGEST_BODY)}`);
  } else if (data) {
    lines.push(`data: ${toJsonText(data)}`);
  }
  return lines;
}
