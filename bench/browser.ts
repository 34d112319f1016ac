import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { CDPSession, Page } from 'playwright-core';
import { build } from 'vite';
import { hostSettings } from '../host/settings';
import { startHost } from '../host/start-host';
import { connectTo } from '../host/test-place';
import { launchBrowser } from '../scripts/browser';
import { seedLibrary } from '../scripts/seed-library';
import type { Host } from '../src/host/host';
import { startStandins } from '../standins/index';

/** People hold phones, whose processors are about so many times slower. */
const SLOWER_THAN_HERE = 4;

/** What the page's thread did between two moments, in milliseconds. */
interface Calm {
  longestTask: number;
  /** The longest time without a new frame while frames were wanted. */
  longestFrame: number;
  meanFrame: number;
}

export interface BenchApp {
  page: Page;
  address: string;
  /** Runs something in the app and says how calm the page's thread was meanwhile. */
  watch(work: () => Promise<unknown>): Promise<Calm>;
  close(): Promise<void>;
}

/** Waits until no page or sheet slides any more. */
export async function untilStill(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    const isMoving = () =>
      document.getAnimations().some(({ effect }) => {
        const moved = (effect as KeyframeEffect | null)?.target;
        return (
          moved?.matches('[data-route], [data-route] > *') && effect!.getTiming().iterations === 1
        );
      });
    // What was just tapped begins to move with the next frames.
    for (let still = 0; still < 3; still = isMoving() ? 0 : still + 1) await frame();
  });
}

/** The whole app in a real browser, logged in, with a library of this size. */
export async function openBenchApp(
  { videos = 0, songs = 0 } = {},
  prepare?: (storageFolder: string, phone: Host) => void | Promise<void>,
): Promise<BenchApp> {
  const folder = await mkdtemp(join(tmpdir(), 'bench-app-'));
  const outDir = join(folder, 'app');
  const root = fileURLToPath(new URL('..', import.meta.url));
  await build({ root, logLevel: 'error', build: { outDir, emptyOutDir: true } });
  const storageFolder = join(folder, 'storage');
  const standinsFolder = join(folder, 'standins');
  const standins = await startStandins({ dataFolder: standinsFolder, say: () => {} });
  const settings = hostSettings(standins.settings, {});
  const host = await startHost({
    port: 0,
    dataFolder: join(folder, 'phone'),
    storageFolder,
    settings,
    page: outDir,
  });
  const phone = await connectTo(host.server);
  await phone.preferences.set('has_agreed_to_privacy', true);
  await prepare?.(storageFolder, phone);
  if (videos + songs > 0) {
    const picturesAddress = settings.imageServiceAddress ?? '';
    await seedLibrary(phone, { videos, songs }, { standinsFolder, picturesAddress });
  }
  phone.close();

  const browser = await launchBrowser();
  const page = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  // The loader wraps functions in a helper of its own, which the page does not have.
  await page.addInitScript('globalThis.__name = (it) => it');
  await page.addInitScript(watchThread);
  await page.goto(host.server.address);
  await page.locator('[data-route=MainRoute]').waitFor();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER_THAN_HERE });
  await stopReports(page);
  return {
    page,
    address: host.server.address,
    watch: async (work) => {
      await page.evaluate(() => (window as unknown as Watched).calm.start());
      await work();
      return page.evaluate(() => (window as unknown as Watched).calm.stop());
    },
    async close() {
      await browser.close();
      await host.server.close();
      await standins.close();
      await rm(folder, { recursive: true, force: true });
    },
  };
}

/**
 * Playwright has the page's thread send it a copy of each message between app and host, which took up
 * to a third of the page's time. It has no switch for that: this is the session in which it asked.
 */
async function stopReports(page: Page): Promise<void> {
  const { _connection } = page as unknown as {
    _connection: {
      toImpl(page: Page): { delegate: { _mainFrameSession: { _client: CDPSession } } };
    };
  };
  await _connection.toImpl(page).delegate._mainFrameSession._client.send('Network.disable');
}

interface Watched {
  calm: { start(): void; stop(): Promise<Calm> };
}

/** Runs in the page. */
function watchThread(): void {
  let tasks: PerformanceEntry[] = [];
  let frames: number[] = [];
  let began = 0;
  let watching = false;
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()));
  observer.observe({ entryTypes: ['longtask'] });
  // Whenever a movement ends, the browser leaves out a frame that would count as a late one.
  const dot = document.createElement('div');
  dot.style.cssText = 'position:fixed;width:1px;height:1px;will-change:transform';
  const frame = (now: number) => {
    frames.push(now);
    if (watching) requestAnimationFrame(frame);
  };
  (window as unknown as Watched).calm = {
    start() {
      tasks = [];
      frames = [];
      began = performance.now();
      watching = true;
      document.body.append(dot);
      dot.animate({ transform: ['none', 'translateX(1px)'] }, { duration: 1e4, iterations: 99 });
      requestAnimationFrame(frame);
    },
    async stop() {
      watching = false;
      dot.remove();
      await new Promise((resolve) => setTimeout(resolve, 100));
      const lengths = tasks.filter((task) => task.startTime >= began).map((task) => task.duration);
      const gaps = frames.slice(1).map((time, index) => time - frames[index]!);
      return {
        longestTask: Math.max(0, ...lengths),
        longestFrame: Math.max(0, ...gaps),
        meanFrame: (frames.at(-1)! - frames[0]!) / gaps.length,
      };
    },
  };
}
