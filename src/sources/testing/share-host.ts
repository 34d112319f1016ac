import { HostError } from '../../host/host';
import type { MemoryHost } from '../../host/memory-host';

export interface ShareHost {
  /** Everything that was asked, from the first to the last. */
  readonly asked: { method: string; args: Record<string, string> | null }[];
  /** Set: everything but the Wi-Fi fails with this. */
  failure: HostError | null;
}

/**
 * A server on the home network that holds these files; the first name of a path is the share. A "/" at
 * the end makes an empty folder.
 */
export function serveShares(host: MemoryHost, files: readonly string[]): ShareHost {
  const server: ShareHost = { asked: [], failure: null };
  const inside = (folder: string) =>
    files.filter((file) => file.startsWith(`${folder}/`)).map((file) => rest(file, folder));

  host.handle('zel_device', (method, args) => {
    const given = args as Record<string, string> | null;
    server.asked.push({ method, args: given });
    if (method === 'isWifiConnected') return host.networkKinds.includes('wifi');
    if (server.failure) throw server.failure;
    const { zelFilePath, dirPath = '' } = given ?? {};
    if (zelFilePath) {
      const path = zelFilePath.replace(/^\w+:\/\/[^/]*/, '');
      return files.includes(path) || inside(path).length > 0;
    }
    const folder = dirPath && `/${dirPath.replace(/^\//, '')}`;
    const there = inside(folder);
    const names = [...new Set(there.map((file) => file.split('/')[0]!))].filter(Boolean);
    if (/ShareFolders$/.test(method)) return names;
    if (there.length === 0) throw new HostError('missing', '文件或文件夹不存在');
    return names.map((name) => {
      const path = `${folder}/${name}`;
      return JSON.stringify({ name, path, type: files.includes(path) ? 8 : 7, size: 4, timeMs: 9 });
    });
  });
  return server;
}

function rest(file: string, folder: string): string {
  return file.slice(folder.length + 1);
}
