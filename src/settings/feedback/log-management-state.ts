/*
 * Keeps what the user enters in the feedback form and uploads it with the player's log. addPicture
 * turns a picked picture into one the page can show, and send packs the texts and pictures as
 * files and uploads them behind a waiting box. Failures travel as texts: the private upload
 * returns null for success or the message to show, and send turns that into a dialog and a
 * boolean.
 */
import { makeObservable, observable, observableRef } from 'mobx';
import type { ApiRepository } from '../../backend/api-repository';
import type { CurrentUser } from '../../backend/current-user';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { VelmoraPlayer } from '../../player/velmora-player';
import { showAlertDialog } from '../../ui/dialogs/alert-dialog';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { PickedPicture } from '../../ui/pictures/pick-picture';

interface FeedbackServices {
  api: Pick<ApiRepository, 'manuallyUploadLog'>;
  player: Pick<VelmoraPlayer, 'getLogPath'>;
  user: Pick<CurrentUser, 'info'>;
  pickPicture(maxWidth: number, maxHeight: number): Promise<PickedPicture | null>;
}

export const feedbackTypes = ['APP无响应', '播放问题', '刮削问题'] as const;
export const MOST_PICTURES = 3;

interface AttachedPicture extends PickedPicture {
  /** For the page; it holds the picture's bytes until the page closes. */
  readonly address: string;
}

/** Tells the maker of a problem, along with the app's log. */
export class LogManagementState {
  type: string = feedbackTypes[0];
  description = '';
  contact: string;
  /**
   * Observed by reference only, so it has to be replaced by a new array on each change. Pushing
   * into the old one would not redraw the page.
   */
  pictures: readonly AttachedPicture[] = [];

  constructor(
    private readonly services: FeedbackServices,
    private readonly scope: Scope,
  ) {
    this.contact = services.user.info?.userName ?? '';
    makeObservable(this, {
      type: observable,
      description: observable,
      contact: observable,
      pictures: observableRef,
    });
  }

  readonly addPicture = async (): Promise<void> => {
    try {
      const picture = await this.services.pickPicture(1920, 1920);
      // Null means there is no picture to attach, which is no error, so it ends without a toast.
      if (!picture) return;
      const address = URL.createObjectURL(new Blob([picture.content]));
      // The release is registered as soon as the address exists. Neither removePicture nor a
      // successful send has to free it, and it must not be freed earlier while an image still
      // shows it.
      this.scope.add(() => URL.revokeObjectURL(address));
      this.pictures = [...this.pictures, { ...picture, address }];
    } catch (error) {
      dialogHost.showToast(`选择图片失败: ${errorText(error)}`, 'warning');
    }
  };

  readonly removePicture = (picture: AttachedPicture): void => {
    // Compares by identity, so the very object from the list has to be passed; a copy with the
    // same address would remove nothing.
    this.pictures = this.pictures.filter((other) => other !== picture);
  };

  /** Answers whether the maker has it. */
  readonly send = async (): Promise<boolean> => {
    const failure = await behindBox('正在上传日志...', () => this.#upload());
    // Only a success clears the pictures. After a failure they stay attached along with the texts,
    // so the user can send again.
    if (failure !== null) showAlertDialog('错误', failure);
    else this.pictures = [];
    return failure === null;
  };

  async #upload(): Promise<string | null> {
    // The attachments are built inside the try as well, so any error on the way becomes a message
    // and send does not reject because of the upload.
    try {
      const path = await this.services.player.getLogPath();
      if (path === null) return '日志目录不可用，请重试';
      const isSent = await this.services.api.manuallyUploadLog(path, this.#attachments());
      return isSent ? null : '日志上传失败，请重试';
    } catch (error) {
      return `上传过程中发生错误: ${errorText(error)}`;
    }
  }

  /** What the user wrote and attached, as files beside the log. */
  #attachments(): Record<string, Uint8Array> {
    const lines = [
      `反馈类型: ${this.type}`,
      `联系方式: ${this.contact}`,
      `问题描述: ${this.description}`,
    ];
    // The index keeps the names apart; with equal names Object.fromEntries would keep just the
    // last picture. No dot is added, so the ending has to bring its own: '.png' on the first
    // picture gives feedback_image_0.png.
    const pictures = this.pictures.map(({ ending, content }, index) => [
      `feedback_image_${index}${ending}`,
      content,
    ]);
    return {
      'feedback.txt': new TextEncoder().encode(lines.join('\n')),
      ...Object.fromEntries(pictures),
    };
  }
}
