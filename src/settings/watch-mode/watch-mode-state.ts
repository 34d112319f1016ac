import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { UserSettingConfig } from '../../backend/child-mode';
import { checkSuccess } from '../../backend/envelope';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { firstSettings, readSettings, type WatchSettings, writeSettings } from './watch-times';
import { type ChartData, watchedDays } from './watched-days';

type Api = Pick<
  VelmoraApiService,
  'getUserSettingConfig' | 'addOrUpdateUserSettingConfig' | 'getSevenDayRecords'
>;

const MODE = 'child';

/** The children's mode of the user's TV. Each change is kept at once. */
export class WatchModeState {
  /** Null until they are read: what nobody knows is not written over. */
  settings: WatchSettings | null = null;
  hasFailed = false;
  /** The last days; empty when nobody knows them. */
  days: readonly ChartData[] = [];
  isLoadingDays = false;
  readonly #loading: Latest;

  constructor(
    private readonly api: Api,
    private readonly scope: Scope,
  ) {
    makeObservable(this, {
      settings: observableRef,
      hasFailed: observable,
      days: observableRef,
      isLoadingDays: observable,
    });
    this.#loading = new Latest(scope);
    void this.load();
  }

  readonly load = async (): Promise<void> => {
    this.hasFailed = false;
    try {
      await this.#loading.run(async (step) => {
        const { data: answer } = await step(this.api.getUserSettingConfig({ configType: MODE }));
        checkSuccess(answer, 'refused');
        this.settings = answer.data ? readSettings(answer.data) : firstSettings;
        if (this.settings.isOn) void this.#loadDays();
      });
    } catch (error) {
      console.error(`加载用户配置失败: ${errorText(error)}`);
      this.hasFailed = true;
    }
  };

  async #loadDays(): Promise<void> {
    this.isLoadingDays = true;
    let days: readonly ChartData[] = [];
    try {
      const { data: answer } = await this.api.getSevenDayRecords({ type: MODE });
      checkSuccess(answer, 'refused');
      days = watchedDays(answer.data ?? [], new Date());
    } catch (error) {
      console.error(`加载观看时长统计失败: ${errorText(error)}`);
    }
    if (this.scope.closed) return;
    runInAction(() => {
      this.days = days;
      this.isLoadingDays = false;
    });
  }

  /** Shows the change while it is saved, and takes it back when it is refused. */
  readonly change = async (changed: Partial<WatchSettings>): Promise<void> => {
    const previous = this.settings;
    if (!previous) return;
    this.settings = { ...previous, ...changed };
    const config: UserSettingConfig = writeSettings(this.settings);
    const isSaved = await tellOutcome(
      () =>
        this.api.addOrUpdateUserSettingConfig({
          configType: MODE,
          configValue: JSON.stringify(config),
        }),
      { failed: '设置保存失败' },
    );
    if (!isSaved) this.settings = previous;
  };
}
