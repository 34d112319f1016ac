/*
 * Holds what the user's own page shows and does: the name and avatar from the shared CurrentUser,
 * a header picture kept as a host file with its path in the preferences, and the sharing of the
 * app. The getters read the user afresh on each access, so a successful rename shows through them.
 * Failures of picking, renaming and sharing end as warning toasts and are not thrown to the
 * caller.
 */
import { makeObservable, observable } from 'mobx';
import type { ApiRepository } from '../../backend/api-repository';
import type { CurrentUser } from '../../backend/current-user';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { Host } from '../../host/host';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { PickedPicture } from '../../ui/pictures/pick-picture';
import { TopPicture } from '../../ui/top-picture';
import { PICTURE_PATH, pictureFolder } from './header-picture';

interface MineServices {
  user: CurrentUser;
  api: Pick<ApiRepository, 'updateUserInfo'>;
  host: Pick<Host, 'files' | 'preferences' | 'app'>;
  pickPicture(maxWidth: number, maxHeight: number): Promise<PickedPicture | null>;
}

/** Who is logged in, under a picture of his choice. */
export class MineState {
  /** The user's own header picture; null: the built-in one. */
  picturePath: string | null = null;
  readonly top = new TopPicture();

  constructor(private readonly services: MineServices) {
    makeObservable(this, { picturePath: observable });
    inBackground(this.#loadPicture());
  }

  get nickName(): string {
    const { info } = this.services.user;
    // An empty nickname counts as missing, hence || and not ??; without a user the result is an
    // empty string.
    return info?.nickName || info?.userName || '';
  }

  get userName(): string {
    return this.services.user.info?.userName ?? '';
  }

  get avatar(): string {
    return this.services.user.info?.avatar ?? '';
  }

  get guideAddress(): string {
    return this.services.user.info?.sourceLibraryUrl ?? '';
  }

  get pictureAddress(): string | null {
    return this.picturePath && this.services.host.files.address(this.picturePath);
  }

  async #loadPicture(): Promise<void> {
    const { files, preferences } = this.services.host;
    const path = await preferences.get<string>(PICTURE_PATH);
    // The reading runs beside the user's actions. With ??= a picture that was chosen meanwhile is
    // not replaced by the older stored path, and a path whose file is gone leaves the built-in
    // picture.
    if (path && (await files.exists(path))) this.picturePath ??= path;
  }

  readonly changePicture = async (): Promise<void> => {
    const { host, pickPicture } = this.services;
    try {
      const picture = await pickPicture(1920, 1080);
      if (!picture) return;
      const folder = await pictureFolder(host.files);
      const path = `${folder}/profile_bg_${Date.now()}${picture.ending}`;
      // The order matters: the file is written first, then its path is stored, and only then is
      // the old file given up. If either of the first two steps fails, the previous picture is
      // still shown and its file still exists.
      await host.files.write(path, picture.content);
      await host.preferences.set(PICTURE_PATH, path);
      const previous = this.picturePath;
      this.picturePath = path;
      if (previous) inBackground(host.files.remove(previous));
      dialogHost.showToast('背景图片设置成功');
    } catch (error) {
      dialogHost.showToast(`选择图片失败: ${errorText(error)}`, 'warning');
    }
  };

  /** Answers whether the question for the name is settled. */
  async rename(entered: string): Promise<boolean> {
    const nickName = entered.trim();
    if (nickName === '') {
      dialogHost.showToast('昵称不能为空', 'warning');
      return false;
    }
    // The comparison is with the name as shown, which may be the userName; entering that again
    // settles the question without a request.
    if (nickName === this.nickName) return true;
    try {
      const { data } = await behindBox(null, () =>
        this.services.api.updateUserInfo({ nickName, userEmail: null }),
      );
      // Only code 200 changes the name here. Another code shows the server's message, or a general
      // one if that is null or empty, and still returns true.
      if (data.code === 200) this.#showName(nickName);
      else dialogHost.showToast(data.msg || '修改失败', 'warning');
      return true;
    } catch (error) {
      dialogHost.showToast(`修改失败: ${errorText(error)}`, 'warning');
      return false;
    }
  }

  #showName(nickName: string): void {
    const { user } = this.services;
    // The server's answer is not read for the name; the local info is replaced by a copy with the
    // new one, and its other fields stay.
    if (user.info) user.info = { ...user.info, nickName };
    dialogHost.showToast('昵称修改成功');
  }

  readonly shareApp = async (): Promise<void> => {
    const address = this.services.user.info?.shareUrl ?? '';
    try {
      await this.services.host.app.share(`推荐一款好用的播放器：维莫拉播放器\n${address}`);
    } catch (error) {
      dialogHost.showToast(`分享失败: ${errorText(error)}`, 'warning');
    }
  };
}
