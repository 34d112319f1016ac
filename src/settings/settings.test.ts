/*
 * Covers the settings outside the player pages: how ShownPreference settles a late load or a
 * failed save, how changed home sections are stored and announced, and how taps on the about
 * page's icon are counted. Times and promises are controlled by the tests, so none of them depends
 * on real delays.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { defaultHomeSections } from '../app/home-section-config';
import { setHost } from '../host/current';
import { HostError } from '../host/host';
import { MemoryHost } from '../host/memory-host';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { AboutUsState } from './about-us-state';
import { PreferenceSettingState } from './preference-setting-page';
import { ShownPreference } from './shown-preference';

let host: MemoryHost;
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  dialogHost.toasts = [];
});

test('a choice stands against the stored value that comes late, and goes back if it is not kept', async () => {
  // The promise below puts its own resolve in place of this function as soon as it is created, so
  // the test decides when the stored value arrives.
  let answer = (_value: number) => {};
  const stored = new Promise<number>((resolve) => {
    answer = resolve;
  });
  const set = vi.fn(async () => {});
  const shown = new ShownPreference({ get: () => stored, set }, 1);
  await shown.choose(3);
  answer(2);
  await stored;
  expect(shown.value).toBe(3);
  set.mockRejectedValueOnce(new HostError('io', 'full'));
  // The rejected 4 gives way to 3, the last value that was kept, and not to the stored 2 that came
  // too late.
  await shown.choose(4);
  expect([shown.value, dialogHost.toast?.text]).toEqual([3, '设置保存失败: full']);
});

test('the home tab hears of sections that were moved or switched once they are stored', async () => {
  const stored = () => JSON.parse(String(host.preferenceValues.get('home_section_configs')));
  const fire = vi.fn(() => void stored());
  const state = new PreferenceSettingState({ fire });
  expect(state.sections.value).toEqual(defaultHomeSections);
  state.move(0, 2);
  await vi.waitFor(() => expect(fire).toHaveBeenCalledTimes(1));
  state.toggle(1);
  await vi.waitFor(() => expect(fire).toHaveBeenCalledTimes(2));
  // The first section went to index 2, then the one now at index 1 was switched off; the order
  // fields follow the new positions.
  expect(stored().slice(0, 3)).toEqual([
    { key: 'movies', title: '电影', enabled: true, order: 0 },
    { key: 'tv_shows', title: '剧集', enabled: false, order: 1 },
    { key: 'recently_played', title: '最近播放', enabled: true, order: 2 },
  ]);
});

test('five taps on the icon count when they come within a second of the first', async () => {
  const setAvsyncLog = vi.fn(async () => {});
  const player = { getLibVersion: async () => null, setAvsyncLog };
  const state = new AboutUsState({ device: host.device, player });
  const tapAt = (...times: number[]) => {
    for (const time of times) {
      vi.spyOn(performance, 'now').mockReturnValue(time);
      state.tapIcon();
    }
  };
  // The tap at 11 200 comes 1200 ms after the first, so the first four lead to nothing. A window
  // sliding with each tap would have found five between 10 600 and 11 400.
  tapAt(10_000, 10_300, 10_600, 10_900, 11_200, 11_300, 11_400, 11_500);
  expect(setAvsyncLog).not.toHaveBeenCalled();
  // The tap at 11 600 is the fifth since 11 200 and turns the log on; the one at 11 700 must not
  // call it again.
  tapAt(11_600, 11_700);
  await vi.waitFor(() => expect(dialogHost.toast?.text).toBe('已开启播放日志'));
  expect(setAvsyncLog).toHaveBeenCalledTimes(1);
});
