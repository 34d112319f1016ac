/*
 * Holds what the device page shows and carries out its actions. The constructor starts three loads
 * that do not wait for each other: the account, this phone's key and the list. A failed account
 * request is logged and leaves its field alone, while a failed list fills the error. A tap on a
 * device leads through the key check, a question and the removal to a fresh load of the list.
 */
import { makeObservable, observable, observableRef } from 'mobx';
import type { LoginDeviceItem } from '../../backend/login-devices';
import type { UserInfo } from '../../backend/user-info';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { behindBox } from '../../ui/dialogs/behind-box';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { AccountServices } from '../account-services';

type DeviceServices = Pick<AccountServices, 'userApi' | 'mediaApi' | 'devices'>;

/** The account, and every device on which it is logged in. */
export class LoginDeviceManagePageState {
  userInfo: UserInfo | null = null;
  phone: string | null = null;
  isPhoneRevealed = false;
  currentDeviceKey = '';
  devices: readonly LoginDeviceItem[] = [];
  isLoading = true;
  /** Why the last load of the list failed. */
  error: string | null = null;
  /**
   * The first load, a retry and the reload after a removal all run through this one object.
   */
  readonly #listing: Latest;

  constructor(
    private readonly services: DeviceServices,
    private readonly scope: Scope,
  ) {
    // MobX does not look inside the fields under observableRef: assign a new object or array,
    // since a change in place redraws nothing.
    makeObservable(this, {
      userInfo: observableRef,
      phone: observable,
      isPhoneRevealed: observable,
      currentDeviceKey: observable,
      devices: observableRef,
      isLoading: observable,
      error: observable,
    });
    // Has to exist before loadDevices is called below, which uses it at once.
    this.#listing = new Latest(scope);
    void this.#loadAccount();
    void this.#loadLocalDevice();
    void this.loadDevices();
  }

  get accountName(): string {
    // The user name steps in only for a nickname that is null or undefined. An empty nickname
    // passes the ?? and then falls to the text for nobody, even if there is a user name.
    return (this.userInfo?.nickName ?? this.userInfo?.userName) || '未登录';
  }

  get shownPhone(): string {
    const phone = this.phone ?? '';
    return this.isPhoneRevealed ? phone : maskPhone(phone);
  }

  isCurrent({ deviceKey }: LoginDeviceItem): boolean {
    // An empty key means that it is not known yet. Without this check, a device listed with an
    // empty key would pass for this phone.
    return this.currentDeviceKey !== '' && deviceKey === this.currentDeviceKey;
  }

  async loadDevices(): Promise<void> {
    this.isLoading = true;
    this.error = null;
    try {
      await this.#listing.run(async (step) => {
        const { data } = await step(this.services.mediaApi.deviceLoginList());
        // A refusal comes as a normal answer with another code and may bring its reason; a failed
        // request throws and gets the fixed text below. Either way the devices of an earlier load
        // stay in the field.
        if (data.code === 200) this.devices = data.data ?? [];
        else this.error = data.msg || '加载失败';
        this.isLoading = false;
      });
    } catch {
      this.error = '加载失败，请重试';
      this.isLoading = false;
    }
  }

  async tapDevice(device: LoginDeviceItem): Promise<void> {
    // The list may be there before this phone's key is; its own login must not go even then.
    await this.#loadLocalDevice();
    // The page may have closed during the wait, and its question would then appear over another
    // page.
    if (this.scope.closed) return;
    if (this.isCurrent(device)) return dialogHost.showToast('本机设备不可移除', 'notice');
    showCommonDialog(
      '移除后该设备将从登录设备列表中删除',
      () => void this.#removeDevice(device),
      '提示',
      { confirmText: '移除' },
    );
  }

  async #removeDevice({ deviceKey }: LoginDeviceItem): Promise<void> {
    try {
      const { data } = await behindBox(null, () =>
        this.services.mediaApi.logoutDeviceLogin({ deviceKey: deviceKey ?? '' }),
      );
      if (data.code === 200) {
        dialogHost.showToast('已移除该设备');
        // The list is asked for again instead of cutting the device out here, so it shows what the
        // backend holds.
        void this.loadDevices();
      } else dialogHost.showToast(data.msg || '移除失败', 'warning');
    } catch {
      dialogHost.showToast('移除失败，请重试', 'warning');
    }
  }

  /**
   * Each request has its own try, so that a failed user info does not keep the phone number from
   * loading.
   */
  async #loadAccount(): Promise<void> {
    try {
      const { data } = await this.services.mediaApi.getUserInfo();
      if (data.code === 200) this.userInfo = data.data;
    } catch (error) {
      console.error(`loginDeviceManage getUserInfo failed: ${errorText(error)}`);
    }
    try {
      const { data } = await this.services.userApi.requestAccountDetail();
      if (data.code === 200) this.phone = data.data?.phone ?? null;
    } catch (error) {
      console.error(`loginDeviceManage requestAccountDetail failed: ${errorText(error)}`);
    }
  }

  async #loadLocalDevice(): Promise<void> {
    this.currentDeviceKey = await this.services.devices.currentDeviceKey();
  }
}

/** "138******00". */
function maskPhone(phone: string): string {
  // '13900001234' becomes '139******34'. The six stars are fixed, so they do not tell the length:
  // '1234567' becomes '123******67'. With fewer than seven characters the text is returned as it
  // is.
  return phone.length < 7 ? phone : `${phone.slice(0, 3)}******${phone.slice(-2)}`;
}
