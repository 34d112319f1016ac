import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostError } from '../../src/host/host';
import { FilmControls } from './film-controls';
import type { PanelText } from './menus';
import { type Playback, plainPlayback } from './playback';
import { PlayerSettings } from './player-settings';
import type { SubtitleFile } from './subtitles';

const DURATION = 100_000;
const nothingKnown = Promise.resolve(new HostError('unknown'));

let folder: string;
let settings: PlayerSettings;
/** What the view was told last, by the kind of message. */
let shown: Record<string, Record<string, unknown>>;
let isMetered: boolean;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'player-'));
  settings = new PlayerSettings(folder);
  shown = {};
  isMetered = false;
});
afterEach(() => rmSync(folder, { recursive: true }));

function controlsOf(playback: Partial<Playback>): FilmControls {
  const film = {
    playback: { ...plainPlayback({ url: 'http://a/file' }), ...playback },
    tell: async (method: string, args: object) => {
      shown[method] = { ...args };
    },
    start: () => {},
    readSubtitle: async ({ url }: { url: string }) => [{ from: 0, to: 1, text: url }],
  };
  return new FilmControls(film, settings, () => isMetered);
}

const time = { position: 30_000, duration: DURATION };
const labels = (panel: PanelText | null) => panel?.choices.map(({ label }) => label);
const chosen = (panel: PanelText) => panel.choices.find(({ isChosen }) => isChosen)?.label;
async function press(controls: FilmControls, menu: string, label: string) {
  const panel = await controls.open(menu, time);
  return controls.choose(labels(panel)!.indexOf(label));
}

const subtitle = (name: string, address = async () => ({ url: name })): SubtitleFile => ({
  name,
  address,
});

test('the subtitle in the wished language is shown, and the last choice counts', async () => {
  settings.set('getDefaultSubtitleFirst', 'eng');
  let answer: (address: { url: string }) => void = () => {};
  const slow = subtitle('慢.srt', () => new Promise((resolve) => (answer = resolve)));
  const gone = { ...subtitle('没了.srt'), address: async () => null };
  const files = [subtitle('片.zh.srt'), subtitle('片.en.srt'), slow, gone];
  const place = { name: '更多字幕', list: async () => [subtitle('别处.srt')] };
  const controls = controlsOf({ subtitles: { own: async () => files, places: [place] } });
  const text = () => (shown.subtitle?.cues as { text: string }[] | undefined)?.[0]?.text;
  await controls.begin(DURATION, nothingKnown);
  await expect.poll(text).toBe('片.en.srt');

  const late = press(controls, 'subtitle', '慢.srt');
  await press(controls, 'subtitle', '更多字幕');
  await controls.choose(0);
  answer({ url: '慢.srt' });
  await late;
  expect(text()).toBe('别处.srt');
  expect(chosen(await controls.open('subtitle', time))).toBe('别处.srt');
  await expect(press(controls, 'subtitle', '没了.srt')).rejects.toThrow('没有找到这个字幕文件');
  await press(controls, 'subtitle', '不显示字幕');
  expect(text()).toBeUndefined();
});

const definitions = async () =>
  [
    { size: 100, url: 'http://a/file' },
    { size: 4, url: 'http://a/list.m3u8' },
    { size: 3, url: 'http://a/720' },
    { size: 2, url: 'http://a/480' },
  ].map(({ size, url }) => ({ size, address: { url } }));

test.each([
  ['the file first', true, 2, false, 'file'],
  ['the file first, but the network costs money', true, 2, true, '480'],
  ['the best that a browser plays', false, 4, false, '720'],
  ['the smallest for who wants less', false, 1, false, '480'],
  ['the file for who chose it', false, 100, true, 'file'],
  ['a smaller version until somebody has chosen', false, null, false, '720'],
] as const)('begins with %s', async (_, isFileFirst, wished, costs, name) => {
  settings.set('isDefinitionOriginFirst', isFileFirst);
  if (wished !== null) settings.set('definition', wished);
  isMetered = costs;
  expect(await controlsOf({ definitions }).address()).toMatchObject({ url: `http://a/${name}` });
});

test('a film that lies on the phone plays from there, whatever quality is wished', async () => {
  settings.set('isDefinitionOriginFirst', false);
  settings.set('definition', 2);
  const address = Promise.resolve({ url: '/downloads/a.mkv' });
  const controls = controlsOf({ address, definitions });
  expect(await controls.address()).toEqual({ url: '/downloads/a.mkv' });
});

test('another quality is remembered for the next film', async () => {
  const controls = controlsOf({ definitions });
  await controls.address();
  await expect
    .poll(() => shown.buttons?.buttons)
    .toContainEqual({ name: 'definition', label: '原画' });
  await expect(press(controls, 'definition', '1080P')).rejects.toThrow('浏览器不能播放');
  await press(controls, 'definition', '480P');
  expect(shown.change?.address).toMatch(/^\/proxy\//);
  expect(new PlayerSettings(folder).get('definition')).toBe(2);
});

test('skips are those that are known, else the lengths that were set in the player', async () => {
  const intro = { name: '片头', from: 5000, to: 9000 } as const;
  const controls = controlsOf({ skips: async () => [intro], skipsNeedConsent: true });
  await controls.begin(DURATION, nothingKnown);
  await press(controls, 'skip', '片头到这里结束');
  await press(controls, 'skip', '片尾从这里开始');
  const credits = { name: '片尾', from: 30_000, to: null, isOffered: false };
  const head = { name: '片头', from: 0, to: 30_000, isOffered: false };
  expect(shown.skips?.skips).toEqual([head, credits]);

  settings.set('isSmartSkipHeadEndOn', true);
  await controls.begin(DURATION, nothingKnown);
  await expect.poll(() => shown.skips?.skips).toEqual([{ ...intro, isOffered: false }, credits]);
  // What the film does not pass by itself a button offers.
  await press(controls, 'skip', '自动跳过');
  expect(shown.skips?.skips).toContainEqual({ ...credits, isOffered: true });
});
