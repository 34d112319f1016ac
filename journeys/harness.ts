import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, expect, inject, onTestFinished } from 'vitest';
import { hostSettings } from '../host/settings';
import { type RunningHost, startHost } from '../host/start-host';
import { connectTo } from '../host/test-place';
import { launchBrowser } from '../scripts/browser';
import type { Host } from '../src/host/host';
import { StandinControl } from '../standins/frame/control';
import { startStandins } from '../standins/index';

interface JourneyOptions {
  /** Settings of the host that differ from the usual ones. */
  settings?: Record<string, string>;
  /** Nobody has agreed to the privacy policy yet. */
  isFirstStart?: boolean;
  /** Puts things on the phone before the app opens. */
  prepare?: (phone: Host, dataFolder: string) => Promise<void>;
}

export interface Journey {
  /** The app in a browser of a phone's size. */
  page: Page;
  /** The phone's network, permissions, WeChat answers, opened addresses. */
  host: RunningHost;
  /** Faults and written requests of the stand-in servers. */
  standins: { account: StandinControl; media: StandinControl; site: StandinControl };
  settings: Record<string, string>;
  /** The SMS code that was sent last. */
  smsCode(): string;
  /** The app on another phone of the same user, with nothing on it yet. */
  openSecondPhone(): Promise<Page>;
  /** Keeps a picture of the page as "<name>.png" in the folder that PICTURES names, if it does. */
  picture(name: string, page?: Page): Promise<void>;
}

let browser: Promise<Browser> | undefined;
afterAll(async () => (await browser)?.close());

/**
 * Starts stand-ins and host on free ports, with an empty folder, and opens the app. All of it ends
 * with the test; an error that the app let through fails it.
 */
export async function startJourney(options: JourneyOptions = {}): Promise<Journey> {
  const folder = await mkdtemp(join(tmpdir(), 'journey-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const said: string[] = [];
  const standins = await startStandins({
    dataFolder: join(folder, 'standins'),
    say: (line) => said.push(line),
  });
  onTestFinished(() => standins.close());
  const settings = { ...hostSettings(standins.settings, {}), ...options.settings };
  const host = await startPhone(join(folder, 'first'), settings, options);
  const page = await openPage(host);
  return {
    page,
    host,
    standins: {
      account: new StandinControl(settings.accountApiAddress ?? ''),
      media: new StandinControl(settings.mediaApiAddress ?? ''),
      site: new StandinControl(settings.policyAddress ?? ''),
    },
    settings,
    openSecondPhone: async () => openPage(await startPhone(join(folder, 'second'), settings, {})),
    smsCode: () => /\d{6}$/.exec(said.at(-1) ?? '')?.[0] ?? '',
    async picture(name, shown = page) {
      const folder = process.env.PICTURES;
      if (!folder) return;
      await shown.waitForTimeout(600); // until everything has slid into its place
      await shown.screenshot({ path: join(folder, `${name}.png`) });
    },
  };
}

async function startPhone(
  folder: string,
  settings: Record<string, string>,
  options: JourneyOptions,
): Promise<RunningHost> {
  const host = await startHost({
    port: 0,
    dataFolder: join(folder, 'phone'),
    storageFolder: join(folder, 'storage'),
    settings,
    page: inject('appFolder'),
  });
  onTestFinished(() => host.server.close());
  await preparePhone(host, options);
  return host;
}

async function preparePhone(
  { server }: RunningHost,
  { isFirstStart, prepare }: JourneyOptions,
): Promise<void> {
  const phone = await connectTo(server);
  if (!isFirstStart) await phone.preferences.set('has_agreed_to_privacy', true);
  await prepare?.(phone, server.dataFolder);
  phone.close();
}

async function openPage({ server }: RunningHost): Promise<Page> {
  browser ??= launchBrowser();
  const context = await (await browser).newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    // Pages then change at once, and the journeys need not wait for them to slide.
    reducedMotion: 'reduce',
  });
  const errors: Error[] = [];
  onTestFinished(async () => {
    await context.close();
    expect(errors).toEqual([]);
  });
  const page = await context.newPage();
  // Only ends what has gone wrong: a machine that is busy with something else takes its time.
  page.setDefaultTimeout(60_000);
  page.on('pageerror', (error) => errors.push(error));
  await slowDown(page);
  await page.goto(server.address);
  return page;
}

/** Opens a tab of the main screen, whose bar goes to rest after a while. */
export async function openTab(page: Page, name: string): Promise<void> {
  await page.mouse.move(200, 400);
  await page.mouse.move(200, 410);
  await page.locator('[data-route=MainRoute] nav').getByRole('button', { name }).click();
}

/** SLOW=6 makes pages six times slower: what a journey does not wait for is then found at once. */
async function slowDown(page: Page): Promise<void> {
  const rate = Number(process.env.SLOW);
  if (!rate) return;
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}
