/*
 * Draws the general settings and stores what is chosen in them. Each of the three stored settings
 * is a ShownPreference built from a getter and a setter of the app's preferences; the view reads
 * its value and hands new choices to choose. As an observer, the view draws again when such a
 * value changes. The language row is fixed, and the account row only leads to another page.
 */
import { observer } from 'mobx-react-lite';
import { appRouter } from '../app/navigator';
import { definePage } from '../app/page';
import {
  getAutoDetectMediaOnStartup,
  getAutoEnterEmby,
  getPan115RequestIntervalMs,
  setAutoDetectMediaOnStartup,
  setAutoEnterEmby,
  setPan115RequestIntervalMs,
} from '../app/preferences';
import { GeneralSettingRoute, LoginDeviceManageRoute } from '../routes/routes';
import {
  SettingItemWithArrow,
  SettingItemWithSwitch,
  SettingItemWithText,
} from '../ui/settings/setting-items';
import { SettingGroup, SettingPage } from '../ui/settings/setting-page';
import { ShownPreference } from './shown-preference';

/**
 * Serves as both the value and the only option, so selecting it has nothing to change and the
 * handler is empty.
 */
const LANGUAGE = '简体中文';
/**
 * The literal types let the compiler refuse any interval outside this list. The first entry is
 * also what ShownPreference is given beside the getter and setter, so a new order here changes
 * that too.
 */
const intervals = [100, 200, 500, 800] as const;
const intervalText = (milliseconds: number) => `${milliseconds}ms`;

const createState = () => ({
  interval: new ShownPreference<(typeof intervals)[number]>(
    { get: getPan115RequestIntervalMs, set: setPan115RequestIntervalMs },
    intervals[0],
  ),
  autoDetect: new ShownPreference(
    { get: getAutoDetectMediaOnStartup, set: setAutoDetectMediaOnStartup },
    false,
  ),
  autoEnter: new ShownPreference({ get: getAutoEnterEmby, set: setAutoEnterEmby }, false),
});

type State = ReturnType<typeof createState>;

const GeneralSettingView = observer(({ state }: { state: State }) => {
  // The two switches get choose without its object, so it has to keep working when called on its
  // own.
  const { interval, autoDetect, autoEnter } = state;
  const chooseInterval = (text: string) => {
    // The setting item answers with the text of an option, so the number is found by formatting
    // each one again: '200ms' matches 200. An unknown text finds nothing and is ignored. The check
    // for a truthy value works as long as 0 is not an interval.
    const chosen = intervals.find((each) => intervalText(each) === text);
    if (chosen) void interval.choose(chosen);
  };
  return (
    <SettingPage title="通用设置">
      <SettingGroup title="语言">
        <SettingItemWithText
          title="播放器语言"
          value={LANGUAGE}
          options={[LANGUAGE]}
          onSelected={() => {}}
        />
      </SettingGroup>
      <SettingGroup title="115请求设置">
        <SettingItemWithText
          title="115请求间隔"
          value={intervalText(interval.value)}
          options={intervals.map(intervalText)}
          onSelected={chooseInterval}
        />
      </SettingGroup>
      <SettingGroup title="数据检测">
        <SettingItemWithSwitch
          title="应用启动后自动检测失效/新增的影视数据"
          subtitle="网盘直连频繁刮削容易风控和封号"
          value={autoDetect.value}
          onChanged={autoDetect.choose}
        />
      </SettingGroup>
      <SettingGroup title="启动设置">
        <SettingItemWithSwitch
          title="自动进入Emby"
          subtitle="进入首页时若存在有效的Emby账号，则自动打开Emby首页"
          value={autoEnter.value}
          onChanged={autoEnter.choose}
        />
      </SettingGroup>
      <SettingGroup title="账号安全">
        <SettingItemWithArrow
          title="登录设备管理"
          onTap={() => void appRouter.push(LoginDeviceManageRoute())}
        />
      </SettingGroup>
    </SettingPage>
  );
});

export const GeneralSettingPage = definePage(GeneralSettingRoute, {
  createState,
  view: GeneralSettingView,
});
