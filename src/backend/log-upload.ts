import type { AsyncZippable, AsyncZippableFile } from 'fflate';
import { CryptoUtils } from '../base/crypto-utils';
import { createHttpClient } from '../base/http/http-client';
import { errorText } from '../base/mask-secrets';
import { lastSegment } from '../base/paths';
import { setting } from '../base/settings';
import { host } from '../host/current';

const ARCHIVE_NAME = 'upload.zip';

/** The server answers when it has the archive, for which a weak phone network takes minutes. */
const PATIENCE = 30_000;
const BYTES_PER_MILLISECOND = 20;

export type Attachments = Readonly<Record<string, Uint8Array>>;

/** Packs a log file or folder and sends it to the maker. False when that fails in any way. */
export async function manuallyUploadLog(
  path: string,
  userName: string,
  attachments: Attachments = {},
): Promise<boolean> {
  console.info(`manuallyUploadLog: ${path}`);
  if (path === '') return false;
  try {
    const archivePath = await archivePlace();
    const entries = await entriesAt(path);
    for (const [name, content] of Object.entries(attachments)) entries[name] = regularFile(content);
    await host().files.write(archivePath, await zip(entries));
    const status = await send(archivePath, userName);
    await host().files.remove(archivePath);
    return status === 200;
  } catch (error) {
    console.error(`Error in manuallyUploadLog: ${errorText(error)}`);
    return false;
  }
}

async function archivePlace(): Promise<string> {
  return `${(await host().files.folders()).temporary}/${ARCHIVE_NAME}`;
}

/** One that could not be sent is still there. */
export async function removeArchive(): Promise<void> {
  await host().files.remove(await archivePlace());
}

/** The entries of the archive: none when there is nothing at the path. */
async function entriesAt(path: string): Promise<AsyncZippable> {
  const entries: AsyncZippable = {};
  const source = await host().files.stat(path);
  if (source?.isDirectory) await addFolder(entries, path, path);
  else if (source) entries[lastSegment(path)] = regularFile(await host().files.read(path));
  return entries;
}

async function addFolder(entries: AsyncZippable, folder: string, root: string): Promise<void> {
  for (const { path, isDirectory } of await host().files.list(folder)) {
    if (isDirectory) {
      await addFolder(entries, path, root);
      continue;
    }
    try {
      const name = path.replace(root, '').replace(/^[/\\]/, '');
      entries[name] = regularFile(await host().files.read(path));
    } catch (error) {
      console.error(`Error reading file ${path}: ${errorText(error)}`);
    }
  }
}

const UNIX = 3;
const REGULAR_FILE_0644 = (0o100644 << 16) >>> 0;

function regularFile(content: Uint8Array): AsyncZippableFile {
  return [content, { os: UNIX, attrs: REGULAR_FILE_0644 }];
}

/** Beside the page's thread, because logs grow long; hardly anybody ever needs the code for it. */
async function zip(entries: AsyncZippable): Promise<Uint8Array> {
  const { zip: pack } = await import('fflate');
  return new Promise((resolve, reject) => {
    pack(entries, (error, archive) => (error ? reject(error) : resolve(archive)));
  });
}

/** A request of its own, without the backend's headers and tokens. Answers the HTTP status. */
async function send(archivePath: string, userName: string): Promise<number> {
  const fields = await describeArchive(archivePath);
  const form = new FormData();
  // The user's name is not covered by the signature.
  for (const [name, value] of Object.entries({ ...fields, phoneNumber: userName })) {
    form.append(name, value);
  }
  const archive = await host().files.read(archivePath);
  form.append('logFile', new Blob([new Uint8Array(archive)]), ARCHIVE_NAME);
  const address = `${setting('logServerAddress')}/monitor/api/uploadLogManually`;
  const params = { sign: CryptoUtils.generateSign(fields) };
  const timeout = PATIENCE + Math.ceil(archive.length / BYTES_PER_MILLISECOND);
  return (await createHttpClient().post(address, form, { params, timeout })).status;
}

async function describeArchive(path: string): Promise<Record<string, string>> {
  const { version } = await host().device.package();
  return {
    appKey: setting('logAppKey'),
    deviceNo: '',
    deviceTypeId: '1111',
    deviceTypeName: 'Velmora',
    softVersion: `android-v${version}`,
    hardVersion: 'none',
    snNo: '',
    errorModule: '102',
    errorCode: '001',
    description: 'default',
    timestamp: String(Date.now()),
    md5: await CryptoUtils.md5File(path),
  };
}
