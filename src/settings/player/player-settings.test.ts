/*
 * Tests the two player settings pages and GlobalSettings together over an in-memory host. Each
 * test fills answers with what the host returns or throws by method name, then looks at what was
 * written or logged. The handlers read these variables at each call, so a test may replace answers
 * midway.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { setHost } from '../../host/current';
import { HostError } from '../../host/host';
import { MemoryHost } from '../../host/memory-host';
import { GlobalSettings } from '../../player/global-settings';
import { createPlayerSettings } from './player-setting-page';
import { createSubtitleAudioSettings } from './subtitle-audio-setting-page';

/**
 * An Error is thrown instead of returned, and a method without an entry answers null.
 */
let answers: Record<string, unknown>;
/** What the host was told to keep, by method. */
let written: Record<string, unknown>;
let log: string[];

beforeEach(() => {
  // A failed load reports to the console, which would otherwise clutter the output of the tests.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const host = new MemoryHost();
  setHost(host);
  [answers, written, log] = [{}, {}, []];
  host.handle('global_settings', (method, args) => {
    const answer = answers[method];
    if (answer instanceof Error) throw answer;
    // A write whose answer is an Error has already thrown above, so it is not recorded as kept.
    if (/^(set|save)/.test(method)) written[method] = args;
    return answer ?? null;
  });
  host.handle('velmora_player', (method, args) => {
    if (method === 'loge') log.push((args as { log: string }).log);
  });
});

const opened = async <State extends { isLoading: boolean }>(state: State): Promise<State> => {
  // The constructor starts loading without handing out a promise, so the end of it can only be
  // polled for.
  await expect.poll(() => state.isLoading).toBe(false);
  return state;
};

test('a change writes the whole page as it is shown, and keeps the lengths of the player', async () => {
  answers = {
    getGlobalSkipRecord: '{"isSkipHeadEndOpen":true,"skipHead":90000}',
    getDiskCacheCapacity: 8 * 1024 ** 3,
    getDefPlaySpeed: 1.1,
    isShowAudioBtn: true,
  };
  const state = await opened(createPlayerSettings(GlobalSettings, new Scope()));
  // The 8 GB are limited to 4096 MB, and 1.1 stays although the page does not offer it. The speed
  // button had no answer and reads as false, not as its initial true.
  expect(state.values).toMatchObject({ cacheSize: 4096, speed: 1.1, speedButton: false });
  state.choose('autoSkip', false);
  // The page has twelve settings, and each writes through a method of its own.
  await expect.poll(() => Object.keys(written)).toHaveLength(12);
  expect(written).toMatchObject({
    saveGlobalSkipRecord: { isSkipHeadEndOpen: false, skipHead: 90_000, skipEnd: null },
    setDiskCacheCapacity: 4 * 1024 ** 3,
    setDefPlaySpeed: { value: 1.1 },
    setShowAudioBtn: true,
  });
});

test('after a failed reading a change writes itself alone', async () => {
  // One rejected read fails the whole load, so the page keeps its initial values and later saves
  // only the changed setting.
  answers.getDefaultAudioFirst = new HostError('io', 'disk');
  const state = await opened(createSubtitleAudioSettings(GlobalSettings, new Scope()));
  state.choose('subtitle', 'zh');
  await expect.poll(() => written).toEqual({ setDefaultSubtitleFirst: 'zh' });
});

test('answers of another kind and errors of the host lead to what holds without them', async () => {
  answers = { getDiskCacheCapacity: 'much', isDiskCacheOn: new HostError('io', 'disk') };
  expect(await GlobalSettings.getDiskCacheCapacity()).toBe(512 * 1024 * 1024);
  expect(await GlobalSettings.getGlobalSkipRecord()).toBeNull();
  expect(await GlobalSettings.isDiskCacheOn()).toBe(false);
  answers = {
    isShowSpeedBtn: new HostError('io', 'disk'),
    setShowAudioBtn: new HostError('io', 'full'),
  };
  // Not every getter falls back: this one passes the failure on, while isDiskCacheOn above logs it
  // and gives false.
  await expect(GlobalSettings.isShowSpeedBtn()).rejects.toThrow(
    'Failed to get GlobalSettingsInfo: disk',
  );
  // A failed write does not reject; it gives 0 and leaves a line in the log.
  expect(await GlobalSettings.setShowAudioBtn(true)).toBe(0);
  expect(log).toEqual(['isDiskCacheOn 获取失败: disk', 'setShowAudioBtn 保存失败: full']);
});
