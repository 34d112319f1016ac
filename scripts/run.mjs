// Runs a script of this folder with nothing but Node: `node scripts/run.mjs serve`. Installs the
// packages first where they are missing.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const [major] = process.versions.node.split('.');
if (Number(major) < 20) {
  console.error(`Node 20 or newer is needed; this is ${process.version}.`);
  process.exit(1);
}

const [script] = process.argv.splice(2, 1);

if (!isInstalled()) {
  console.log('Installing packages …');
  const options = ['--include=dev', '--no-audit', '--no-fund', '--loglevel=error'];
  const { status } = spawnSync('npm', ['ci', ...options], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) {
    console.error('The packages could not be installed. Is there a network? Then run: npm ci');
    process.exit(status ?? 1);
  }
}

try {
  const { register } = await import('tsx/esm/api');
  register();
  await import(`./${script}.ts`);
} catch (error) {
  // Somebody took away a part of node_modules.
  if (error.code !== 'ERR_MODULE_NOT_FOUND') throw error;
  console.error(`${error.message.split('\n')[0]}. Please run: npm ci`);
  process.exit(1);
}

/** npm writes down what it installed; a newer lock file names packages that are not there. */
function isInstalled() {
  const installed = `${root}node_modules/.package-lock.json`;
  if (!existsSync(installed)) return false;
  const isForDevelopers = script === 'test' || script === 'bench';
  const wanted = packagesIn(`${root}package-lock.json`);
  const present = packagesIn(installed);
  return Object.entries(wanted).every(
    ([path, { version, optional, dev }]) =>
      path === '' || optional || (dev && !isForDevelopers) || present[path]?.version === version,
  );
}

function packagesIn(lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
}
