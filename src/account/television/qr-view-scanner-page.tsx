/*
 * Draws the scanner: the camera's picture once there is one, the window over it, and buttons for
 * torch and album. QRViewScannerPageState does the work and closes the page with a code; the back
 * arrow pops it without one, which the caller sees as no result. If the camera fails, the window
 * says so and the album button still works.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import ArrowBackIosNew from '~icons/ic/round-arrow-back-ios-new';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { host } from '../../host/current';
import { QRViewScannerRoute } from '../../routes/routes';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './qr-view-scanner-page.module.css';
import { QRViewScannerPageState } from './qr-view-scanner-page-state';

const QRViewScannerView = observer(({ state }: { state: QRViewScannerPageState }) => (
  <div className={styles.page}>
    {state.camera && <Preview stream={state.camera.stream} watch={state.watch} />}
    <div className={styles.window}>
      {state.isWithoutCamera && (
        <p>
          无法打开相机
          <br />
          可从相册选择二维码图片
        </p>
      )}
    </div>
    <header className={styles.header}>
      <button type="button" aria-label="返回" onClick={() => appRouter.pop()}>
        <ArrowBackIosNew fontSize="small" />
      </button>
      <h1>扫描二维码</h1>
    </header>
    <div className={styles.actions}>
      <Action name="手电筒" icon="icon_electrichandtorch" run={state.toggleTorch} />
      <Action name="相册" icon="icon_photoalbum" run={state.readPicture} />
    </div>
  </div>
));

interface PreviewProps {
  stream: MediaStream;
  watch: (video: HTMLVideoElement) => void;
}

/**
 * Mounted only when state.camera is set, so the stream is there from the first effect on.
 */
function Preview({ stream, watch }: PreviewProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    // A stream is an object, not an address, so it is set on the element itself after mounting.
    video.current!.srcObject = stream;
    // Each call starts another repeated look that lasts until the scope closes. The effect must
    // therefore not run again without need: watch is a field of the state and stays the same
    // function across redraws.
    watch(video.current!);
  }, [stream, watch]);
  return <video ref={video} className={styles.preview} autoPlay muted playsInline />;
}

const Action = ({ name, icon, run }: { name: string; icon: string; run: () => Promise<void> }) => (
  <button type="button" onClick={() => void run()}>
    <AssetPicture name={`assets/images/${icon}.png`} size={60} />
    {name}
  </button>
);

export const QRViewScannerPage = definePage(QRViewScannerRoute, {
  createState: (context) => new QRViewScannerPageState(context, host().permissions),
  view: QRViewScannerView,
  isDarkAtTop: () => true,
});
