import type { HttpClient } from '../../base/http/http-client';
import { createService } from '../../base/http/operation';
import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import { SourceError } from '../source-driver';
import { refusal } from './file-list-client';
import { standardToken } from './standard-token';
import { StandardWebDavClient } from './standard-web-dav-client';
import { type WebDavLoginResponse, webDavApiOperations } from './web-dav-api-service';
import { isWithoutAnswer, toWebDavFailure } from './web-dav-failure';
import { plainPath } from './web-dav-paths';

const LOCKED_OUT = 429;
/** Let in, wrong password, second factor wanted: to ask in another form would change nothing. */
const DECIDED = [200, 401, 402, LOCKED_OUT];

/**
 * Finds out how a server is spoken to, and logs in: by its file list, else as standard WebDAV.
 * Answers the token for the connection's row; it is empty when the server lets everybody in.
 */
export async function logInToWebDav(
  client: HttpClient,
  connection: WebDavConnection,
): Promise<string> {
  const answer = await askFileList(client, connection);
  if (answer?.code === 200) return answer.data?.token ?? '';
  if (answer?.code === LOCKED_OUT) throw refusal(answer);
  try {
    return await logInAsStandard(client, connection);
  } catch (error) {
    // Each wrong password brings the user closer to being locked out.
    if (answer) throw refusal(answer);
    const isRefused = error instanceof SourceError && error.kind === 'signedOut';
    if (isRefused || isWithoutAnswer(error)) throw error;
    return logInAsStandard(client, connection);
  }
}

/** Null: the server has no file list. */
async function askFileList(
  client: HttpClient,
  { url, username, password }: WebDavConnection,
): Promise<WebDavLoginResponse | null> {
  const service = createService(webDavApiOperations, client, url);
  const login = { username: username ?? '', password: password ?? '' };
  for (const ask of [service.loginWithBody, service.login]) {
    try {
      const { data } = await ask(login, { maxRedirects: 0 });
      if (DECIDED.includes(data.code)) return data;
    } catch (error) {
      if (isWithoutAnswer(error)) throw toWebDavFailure(error);
    }
  }
  return null;
}

async function logInAsStandard(client: HttpClient, connection: WebDavConnection) {
  const standard = new StandardWebDavClient(client, connection);
  const root = await standard.testConnection(plainPath(connection.path ?? ''));
  return standardToken(connection, root);
}
