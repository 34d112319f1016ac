import { type Browser, chromium } from 'playwright-core';
import { findProgram, installPackages } from './debian';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

/** Chromium as the setting CHROMIUM names it, or as it lies on PATH. */
function findChromium(): string | null {
  return process.env.CHROMIUM || findProgram(...names);
}

/** Installs Chromium where this is Debian and we may; otherwise says what to do. */
export function ensureChromium(): string {
  const found = findChromium();
  if (found) return found;
  installPackages('chromium', 'fonts-noto-cjk');
  const installed = findChromium();
  if (!installed) throw new Error('Please install Chromium, or name its program in CHROMIUM.');
  return installed;
}

export function launchBrowser(): Promise<Browser> {
  return chromium.launch({
    executablePath: ensureChromium(),
    // The sandbox refuses to run as root, as it does in containers.
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
}
