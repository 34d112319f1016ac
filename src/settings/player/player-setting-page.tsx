/*
 * Builds the playback settings page from a table that pairs each setting with a read and a write
 * of the player's global settings. HostSettings loads the whole table at once and holds the
 * values, and the view draws them once loading has ended. A switch goes straight to choose, which
 * shows and saves; the cache slider shows while it moves and saves when it is let go. After a
 * successful load each save writes the whole table, so whatever a read returns, rounded or
 * limited, is also what goes back to the host.
 */
import { observer } from 'mobx-react-lite';
import { definePage } from '../../app/page';
import type { Scope } from '../../base/scope';
import { GlobalSettings } from '../../player/global-settings';
import { speedText } from '../../player/speed-text';
import { PlayerSettingRoute } from '../../routes/routes';
import {
  SettingItemWithSlider,
  SettingItemWithSwitch,
  SettingItemWithText,
} from '../../ui/settings/setting-items';
import { SettingGroup, SettingPage } from '../../ui/settings/setting-page';
import { HostSettings } from './host-settings';
import { LoadedSettings } from './loaded-settings';

/**
 * These are the speeds on offer, not the only ones that can be stored: a stored 1.1 is shown and
 * written back as it is.
 */
const speeds = [0.5, 0.75, 1, 1.25, 1.5, 2];

/** Of the disk cache, in MB. */
const [LEAST, MOST, STEP] = [256, 4096, 256];
/**
 * The page and its slider count in MB, the host in bytes; readCacheSize divides by this and the
 * write of cacheSize multiplies.
 */
const MEGABYTE = 1024 * 1024;

export function createPlayerSettings(host: GlobalSettings, scope: Scope) {
  /** The lengths belong to the player. */
  const saveAutoSkip = async (isSkipHeadEndOpen: boolean) => {
    // The switch shares one record with the two lengths, so the record is read again just before
    // saving and only the switch is replaced. With no record yet, both lengths are written as
    // null.
    const lengths = (await host.getGlobalSkipRecord()) ?? { skipHead: null, skipEnd: null };
    await host.saveGlobalSkipRecord({ ...lengths, isSkipHeadEndOpen });
  };
  const readCacheSize = async () => {
    const size = Math.round((await host.getDiskCacheCapacity()) / MEGABYTE);
    // Keeps the value within the slider's range: 8 GB is read as 8192 MB and becomes 4096, and 100
    // MB becomes 256. The next save of the page, even for another setting, writes the limited
    // size.
    return Math.min(MOST, Math.max(LEAST, size));
  };
  // The host's methods are handed over unbound, and HostSettings calls them on the entry of this
  // table, so they must not rely on `this` being the host. The keys are also the names that row,
  // show and choose accept.
  return new HostSettings(
    '播放设置',
    {
      autoSkip: {
        initial: true,
        // Without a record, or with one that leaves the switch open, skipping counts as on.
        read: async () => (await host.getGlobalSkipRecord())?.isSkipHeadEndOpen ?? true,
        write: saveAutoSkip,
      },
      originFirst: {
        initial: true,
        read: host.isDefinitionOriginFirst,
        write: host.setDefinitionOriginFirst,
      },
      speed: { initial: 1, read: host.getDefPlaySpeed, write: host.setDefPlaySpeed },
      networkReminder: {
        initial: false,
        read: host.isShowNetWifiTips,
        write: host.setShowNetWifiTips,
      },
      speedButton: { initial: true, read: host.isShowSpeedBtn, write: host.setShowSpeedBtn },
      definitionButton: {
        initial: true,
        read: host.isShowDefinitionBtn,
        write: host.setShowDefinitionBtn,
      },
      subtitleButton: {
        initial: true,
        read: host.isShowSubtitleBtn,
        write: host.setShowSubtitleBtn,
      },
      audioButton: { initial: true, read: host.isShowAudioBtn, write: host.setShowAudioBtn },
      listButton: { initial: true, read: host.isShowPlayListBtn, write: host.setShowPlayListBtn },
      smartSkip: {
        initial: false,
        read: host.isSmartSkipHeadEndOn,
        write: host.setSmartSkipHeadEndOn,
      },
      diskCache: { initial: false, read: host.isDiskCacheOn, write: host.setDiskCacheOn },
      cacheSize: {
        initial: 512,
        read: readCacheSize,
        // 512 MB is written as 512 × 1048576 = 536870912 bytes.
        write: (size: number) => host.setDiskCacheCapacity(size * MEGABYTE),
      },
    },
    scope,
  );
}
type State = ReturnType<typeof createPlayerSettings>;

/** Rows with nothing but a name and a switch. */
const buttons = [
  ['speedButton', '倍速'],
  ['definitionButton', '清晰度'],
  ['subtitleButton', '字幕'],
  ['audioButton', '音轨'],
  ['listButton', '选集'],
] as const;

const PlayerSettingView = observer(({ state }: { state: State }) => {
  // The slider spans 256 to 4096 in steps of 256, which makes (4096 - 256) / 256 = 15 divisions.
  // It has no onChanged while the disk cache is off.
  const { values, show, choose, row } = state;
  // The row gives back the text of an option, so the speed is found by formatting each one the
  // same way. If none matches, the current speed is chosen again.
  const chooseSpeed = (text: string) =>
    choose('speed', speeds.find((speed) => speedText(speed) === text) ?? values.speed);
  return (
    <SettingPage title="播放设置">
      <LoadedSettings state={state}>
        <SettingGroup title="播放">
          <SettingItemWithSwitch
            title="缓存到磁盘"
            subtitle="建议在播放高码率视频或网络不稳定时开启"
            {...row('diskCache')}
          />
          <SettingItemWithSlider
            title="缓存大小"
            valueText={cacheSizeText(values.cacheSize)}
            value={values.cacheSize}
            min={LEAST}
            max={MOST}
            divisions={(MOST - LEAST) / STEP}
            onChanged={values.diskCache ? (size) => show('cacheSize', size) : undefined}
            onChangeEnd={(size) => choose('cacheSize', size)}
          />
          <SettingItemWithSwitch
            title="自动跳过片头片尾"
            subtitle="跳过的片头片尾时长在播放器内设置"
            {...row('autoSkip')}
          />
          <SettingItemWithSwitch
            title="智能跳过片头片尾"
            subtitle="开启后联网识别片头片尾并自动跳过"
            {...row('smartSkip')}
          />
          <SettingItemWithSwitch
            title="原画质优先"
            subtitle="开启后保持原片清晰度(Wifi状态下)"
            {...row('originFirst')}
          />
          <SettingItemWithText
            title="默认播放速度"
            value={speedText(values.speed)}
            options={speeds.map(speedText)}
            onSelected={chooseSpeed}
          />
          <SettingItemWithSwitch
            title="蜂窝网络播放提醒"
            subtitle="开启后将在影片播放前进行提醒"
            {...row('networkReminder')}
          />
        </SettingGroup>
        <SettingGroup title="播放页常驻快捷键">
          {buttons.map(([name, title]) => (
            <SettingItemWithSwitch key={name} title={title} {...row(name)} />
          ))}
        </SettingGroup>
      </LoadedSettings>
    </SettingPage>
  );
});

/** "512 MB", "1.25 GB". */
function cacheSizeText(size: number): string {
  // Number drops trailing zeros after the rounding: 1024 gives "1 GB", 1536 gives "1.5 GB" and
  // 1280 gives "1.25 GB".
  return size < 1024 ? `${size} MB` : `${Number((size / 1024).toFixed(2))} GB`;
}

export const PlayerSettingPage = definePage(PlayerSettingRoute, {
  // The scope lets HostSettings drop answers that arrive after the page has closed.
  createState: ({ scope }) => createPlayerSettings(GlobalSettings, scope),
  view: PlayerSettingView,
});
