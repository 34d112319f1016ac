/*
 * Opens the camera as soon as it is created and hands its stream to the view, which gives back a
 * video element through watch. From then on a repeated look takes the middle of the picture and
 * has CodeReader read it. The first code found closes the page and becomes its result; a picture
 * from the album takes the same way out. Camera, worker and repeated look all hang on the page's
 * scope.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { PageContext } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { Permissions } from '../../host/host';
import { dialogHost, type ToastKind } from '../../ui/dialogs/dialog-host';
import { pickPictureFile } from '../../ui/pictures/pick-picture';
import { Camera, middleOf } from './camera';
import { CodeReader } from './code-reader';

const LOOK_EVERY = 120;

/** At the top, so that the buttons at the bottom stay in sight. */
const tell = (text: string, kind: ToastKind = 'warning') => dialogHost.showToast(text, kind, 'top');

/** Looks for a code in what the camera sees, and closes the page with what it says. */
export class QRViewScannerPageState {
  camera: Camera | null = null;
  isWithoutCamera = false;
  readonly #reader: CodeReader;
  /**
   * True while a camera picture is with the reader; watch then skips its look.
   */
  #isReading = false;

  constructor(
    private readonly context: Pick<PageContext<unknown, string>, 'scope' | 'close'>,
    private readonly permissions: Permissions,
  ) {
    makeObservable(this, { camera: observableRef, isWithoutCamera: observable });
    this.#reader = new CodeReader(context.scope);
    tell('请扫描维莫拉TV端二维码登录', 'notice');
    void this.#openCamera();
  }

  async #openCamera(): Promise<void> {
    try {
      const right = await this.permissions.request('camera');
      // This refusal only adds a hint. Opening is tried whatever the answer, and a failure there
      // ends in the catch below.
      if (right === 'permanentlyDenied') tell('请先授权相机权限');
      const camera = await Camera.open(this.context.scope);
      runInAction(() => (this.camera = camera));
    } catch (error) {
      console.error(`No camera: ${errorText(error)}`);
      this.isWithoutCamera = true;
    }
  }

  /** The view shows the camera's picture here. */
  readonly watch = (video: HTMLVideoElement): void => {
    const look = async () => {
      // Pictures that come during a reading are dropped, not queued: CodeReader would work through
      // them one by one and fall behind the camera.
      const picture = this.#isReading ? null : middleOf(video);
      if (!picture) return;
      this.#isReading = true;
      // The flag is cleared after a failed reading too; otherwise one error would end the looking
      // for good.
      const code = await this.#reader.read(picture).finally(() => (this.#isReading = false));
      if (code) this.context.close(code);
    };
    this.context.scope.every(LOOK_EVERY, () => inBackground(look()));
  };

  readonly toggleTorch = async (): Promise<void> => {
    if (!this.camera) return;
    // An error counts like a camera without a light, so both give the same toast.
    const isDone = await this.camera.toggleTorch().catch(() => false);
    if (!isDone) tell('手电筒不可用');
  };

  readonly readPicture = async (): Promise<void> => {
    const file = await pickPictureFile();
    if (!file) return tell('未识别到二维码');
    try {
      // A picture without a code also closes the page, with undefined in place of null;
      // TelevisionLogin.scan then asks for a scan. Only an error keeps the page open.
      this.context.close((await this.#reader.readFile(file)) ?? undefined);
    } catch (error) {
      tell(errorText(error));
    }
  };
}
