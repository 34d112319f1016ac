import { fileURLToPath } from 'node:url';
import { build, type Rollup } from 'vite';
import type { HostServer } from './service';

/** Loaded by the page that this host serves; a phone's host draws by itself and has no such script. */
export const layerTag = '<script defer src="/host/layer.js"></script>';

export function serveLayerScript(server: HostServer): void {
  const script = bundle('browser/layer.ts');
  // Who asks for the script gets the error, too.
  script.catch(() => {});
  server.http('/host/layer.js', async (_request, response) => {
    response.setHeader('cache-control', 'no-cache');
    response.setHeader('content-type', 'text/javascript; charset=utf-8').end(await script);
  });
}

/** One of the host's own scripts for the browser, as a single text. */
export async function bundle(file: string): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    build: {
      write: false,
      target: 'es2023',
      lib: {
        entry: fileURLToPath(new URL(file, import.meta.url)),
        formats: ['iife'],
        name: 'hostScript',
      },
    },
  });
  const [output] = result as Rollup.RollupOutput[];
  return output?.output[0].code ?? '';
}
