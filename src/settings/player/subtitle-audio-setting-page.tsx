/*
 * Builds the page for the preferred subtitle and audio languages and the automatic download of
 * subtitles. The values hold the host's language codes, and the view turns them into names for
 * display and back into codes when one is picked. Loading and saving are left to HostSettings, as
 * on the playback page.
 */
import { observer } from 'mobx-react-lite';
import { definePage } from '../../app/page';
import type { Scope } from '../../base/scope';
import { GlobalSettings } from '../../player/global-settings';
import { SubtitleAudioSettingRoute } from '../../routes/routes';
import { SettingItemWithSwitch, SettingItemWithText } from '../../ui/settings/setting-items';
import { SettingGroup, SettingPage } from '../../ui/settings/setting-page';
import { HostSettings } from './host-settings';
import { LoadedSettings } from './loaded-settings';

/** As the host calls them; whatever else it holds is shown as the last one. */
const languages: Readonly<Record<string, string>> = { 中文: 'zh', 英文: 'eng', 默认: '' };
/**
 * The names appear in the order in which the table lists them, so moving an entry there moves it
 * in both menus.
 */
const options = Object.keys(languages);
/**
 * Only the display falls back. A code that the table lacks, such as 'fra', is shown as 默认 but
 * stays in the values, and a save caused by another row writes it back unchanged.
 */
const nameOf = (code: string) => options.find((name) => languages[name] === code) ?? '默认';

/**
 * After a successful load a change to any of the four settings writes all four; after a failed one
 * it writes only itself. The methods are passed unbound, so they must work without the host as
 * `this`.
 */
export function createSubtitleAudioSettings(host: GlobalSettings, scope: Scope) {
  return new HostSettings(
    '字幕和音轨设置',
    {
      subtitle: {
        initial: '',
        read: host.getDefaultSubtitleFirst,
        write: host.setDefaultSubtitleFirst,
      },
      audio: { initial: '', read: host.getDefaultAudioFirst, write: host.setDefaultAudioFirst },
      forFilms: {
        initial: false,
        read: host.isAutoDownloadOnlineSubtitle,
        write: host.setAutoDownloadOnlineSubtitle,
      },
      forSeries: {
        initial: false,
        read: host.isAutoDownloadOnlineSubtitleTv,
        write: host.setAutoDownloadOnlineSubtitleTv,
      },
    },
    scope,
  );
}
type State = ReturnType<typeof createSubtitleAudioSettings>;

const SubtitleAudioSettingView = observer(({ state }: { state: State }) => {
  // The menus offer only the keys of languages, so looking up a picked name finds a code; this is
  // what the non-null assertions below rest on.
  const { values, choose, row } = state;
  return (
    <SettingPage title="字幕和音轨">
      <LoadedSettings state={state}>
        <SettingGroup title="字幕">
          <SettingItemWithText
            title="默认字幕语言"
            value={nameOf(values.subtitle)}
            options={options}
            onSelected={(name) => choose('subtitle', languages[name]!)}
          />
          <SettingItemWithSwitch
            title="自动下载在线字幕(电影)"
            subtitle="电影无本地字幕时自动加载网盘同目录/在线字幕"
            {...row('forFilms')}
          />
          <SettingItemWithSwitch
            title="自动下载在线字幕(剧集)"
            subtitle="刮削剧集无本地字幕时自动加载网盘同目录字幕"
            {...row('forSeries')}
          />
        </SettingGroup>
        <SettingGroup title="音轨">
          <SettingItemWithText
            title="默认音轨语言"
            value={nameOf(values.audio)}
            options={options}
            onSelected={(name) => choose('audio', languages[name]!)}
          />
        </SettingGroup>
      </LoadedSettings>
    </SettingPage>
  );
});

export const SubtitleAudioSettingPage = definePage(SubtitleAudioSettingRoute, {
  // Once this scope is closed, a late answer of the host no longer changes the values.
  createState: ({ scope }) => createSubtitleAudioSettings(GlobalSettings, scope),
  view: SubtitleAudioSettingView,
});
