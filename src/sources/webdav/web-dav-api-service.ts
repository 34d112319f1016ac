/*
 * Describes the JSON requests of a file list as data: each entry names a path, a body reader or a
 * list of form fields, and the reader for its answer. The login and the manager hand the table to
 * createService with a client and the server's address, and call the entries as methods. The
 * answers share one envelope, so callers must look at code before they use data.
 */
import type { Operations, Service } from '../../base/http/operation';
import {
  flag,
  from,
  integer,
  lenientInteger,
  list,
  objectOrNothing,
  orElse,
  type RecordOf,
  record,
  text,
} from '../../base/json-readers';

/**
 * Each field has a fallback value. The name in from is the server's own key: is_dir becomes
 * isDirectory.
 */
const listedFile = record({
  name: orElse(text, ''),
  size: orElse(integer, 0),
  isDirectory: from('is_dir', orElse(flag, false)),
  modified: orElse(text, ''),
  rawUrl: from('raw_url', orElse(text, '')),
});
export type ListedFile = RecordOf<typeof listedFile>;

/** The HTTP status is always 200; `code` tells how it went, and nothing but 200 is a success. */
const envelope = { code: orElse(lenientInteger, -1), message: orElse(text, '') };

/**
 * A server that lets everybody in may answer code 200 with null data; the login then takes an
 * empty token.
 */
const loginResponse = record({
  ...envelope,
  data: objectOrNothing(record({ token: orElse(text, '') })),
});
export type WebDavLoginResponse = RecordOf<typeof loginResponse>;

/**
 * A null content counts as an empty list. The total tells of the whole folder, not of this page.
 */
const dirListResponse = record({
  ...envelope,
  data: objectOrNothing(
    record({ content: orElse(list(listedFile), []), total: orElse(integer, 0) }),
  ),
});
const fileResponse = record({ ...envelope, data: objectOrNothing(listedFile) });

const post = { method: 'POST' } as const;
/**
 * For questions that only read. The logins are built on post alone, since a wrong password sent
 * again would count again.
 */
const ask = { ...post, repeatable: true } as const;

/**
 * The JSON file list that many WebDAV servers have beside their standard one. Each question has two
 * forms: some servers read only JSON bodies, others only forms.
 */
export const webDavApiOperations = {
  loginWithBody: {
    ...post,
    path: '/api/auth/login',
    body: record({ username: text, password: text }),
    answer: loginResponse,
  },
  login: {
    ...post,
    path: '/api/auth/login',
    form: ['username', 'password'],
    answer: loginResponse,
  },
  getDirListWithBody: {
    ...ask,
    path: '/api/fs/list',
    body: record({
      path: text,
      password: text,
      page: integer,
      per_page: integer,
      refresh: flag,
    }),
    answer: dirListResponse,
  },
  getDirList: {
    ...ask,
    path: '/api/fs/list',
    form: ['password', 'path', 'page', 'per_page', 'refresh'],
    answer: dirListResponse,
  },
  getFileInfoWithBody: {
    ...ask,
    path: '/api/fs/get',
    body: record({ path: text, password: text }),
    answer: fileResponse,
  },
  getFileInfo: { ...ask, path: '/api/fs/get', form: ['path'], answer: fileResponse },
} as const satisfies Operations;

export interface WebDavApiService extends Service<typeof webDavApiOperations> {}
