import { observer } from 'mobx-react-lite';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { WatchModeSettingRoute } from '../../routes/routes';
import { EmptyNote } from '../../ui/empty-note';
import { GradientButton } from '../../ui/gradient-button';
import { SettingItemWithSwitch, SettingItemWithValue } from '../../ui/settings/setting-items';
import { SettingGroup, SettingPage } from '../../ui/settings/setting-page';
import { Spinner } from '../../ui/spinner';
import { pickLimit, pickWindow } from './pickers';
import styles from './watch-mode-setting-page.module.css';
import { WatchModeState } from './watch-mode-state';
import { limitText, type WatchSettings, windowText } from './watch-times';
import { WatchedChart } from './watched-chart';
import { averageHours } from './watched-days';

interface StateProps {
  state: WatchModeState;
}

const WatchModeSettingView = observer(({ state }: StateProps) => (
  <SettingPage title="观看模式">
    {state.settings ? (
      <>
        <SettingGroup title="模式切换">
          <SettingItemWithSwitch
            title="少儿模式(Beta)"
            subtitle='开启后TV端仅能观看"少儿影视库"内容'
            value={state.settings.isOn}
            onChanged={(isOn) => void state.change({ isOn })}
          />
        </SettingGroup>
        {state.settings.isOn && (
          <>
            <Limits settings={state.settings} change={state.change} />
            <Statistics state={state} />
          </>
        )}
      </>
    ) : (
      <EmptyNote>{state.hasFailed ? <Failure onRetry={state.load} /> : <Spinner />}</EmptyNote>
    )}
  </SettingPage>
));

const Failure = ({ onRetry }: { onRetry: () => void }) => (
  <div className={styles.failure}>
    设置加载失败
    <GradientButton onClick={onRetry}>重试</GradientButton>
  </div>
);

interface LimitsProps {
  settings: WatchSettings;
  change: (changed: Partial<WatchSettings>) => Promise<void>;
}

function Limits({ settings: { limit, windows }, change }: LimitsProps) {
  const [first, second] = windows;
  return (
    <SettingGroup title="时长控制">
      <SettingItemWithValue
        title="每日限制使用时长"
        value={limitText(limit)}
        onTap={async () => change({ limit: await pickLimit(limit) })}
      />
      <SettingItemWithValue
        title="每日限制观看时段1"
        value={windowText(first)}
        onTap={async () => change({ windows: [await pickWindow(first), second] })}
      />
      <SettingItemWithValue
        title="每日限制观看时段2"
        value={windowText(second)}
        onTap={async () => change({ windows: [first, await pickWindow(second)] })}
      />
    </SettingGroup>
  );
}

const hoursText = (hours: number) => `${hours.toFixed(1)}h`;

const Statistics = observer(({ state: { days, isLoadingDays } }: StateProps) => (
  <SettingGroup title="观看时长统计">
    {isLoadingDays || days.length === 0 ? (
      <div className={styles.nothing}>{isLoadingDays ? <Spinner /> : '暂无数据'}</div>
    ) : (
      <div className={styles.statistics}>
        <h3>每日观看时长</h3>
        <div className={styles.figures}>
          <Figure name="平均" hours={averageHours(days)} />
          <Figure name="今日" hours={days.at(-1)!.hours} />
        </div>
        <WatchedChart days={days} />
      </div>
    )}
  </SettingGroup>
));

const Figure = ({ name, hours }: { name: string; hours: number }) => (
  <div>
    <small>{name}</small>
    <b>{hoursText(hours)}</b>
  </div>
);

export const WatchModeSettingPage = definePage(WatchModeSettingRoute, {
  createState: ({ scope }) => new WatchModeState(locator.get(VelmoraApiService), scope),
  view: WatchModeSettingView,
});
