import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the built app lies. */
    appFolder: string;
  }
}

/** Builds the app once for all journeys, beside the one that `npm start` may be serving. */
export default async function buildApp(project: TestProject): Promise<() => Promise<void>> {
  const folder = await mkdtemp(join(tmpdir(), 'journeys-app-'));
  const root = fileURLToPath(new URL('..', import.meta.url));
  const { NODE_ENV } = process.env;
  // Else the users' app would not be tested, but one that also looks for mistakes of its authors.
  process.env.NODE_ENV = 'production';
  await build({ root, logLevel: 'warn', build: { outDir: folder, emptyOutDir: true } });
  process.env.NODE_ENV = NODE_ENV;
  project.provide('appFolder', folder);
  return () => rm(folder, { recursive: true, force: true });
}
