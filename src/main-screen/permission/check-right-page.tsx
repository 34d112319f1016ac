/*
 * Shows a page that explains a permission and closes with the user's answer. The route's type
 * argument picks the texts, and the two buttons close the page with false or true. Nothing here
 * requests the permission itself.
 */
import { definePage, type PageContext } from '../../app/page';
import { CheckRightRoute } from '../../routes/routes';
import { GradientButton } from '../../ui/gradient-button';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './check-right-page.module.css';

const texts = {
  storage: {
    right: '存储权限',
    reason: '该权限仅用于为你提供本地文件整理功能',
    picture: 'assets/images/sdcard_imga.png',
  },
  camera: {
    right: '相机权限',
    reason: '该权限仅用于为你提供扫码功能',
    picture: 'assets/images/carmera_imga.png',
  },
};

/**
 * The argument is a plain string, so the view has to cope with values other than the two keys of
 * texts.
 */
type Context = PageContext<{ type: string }, boolean>;

/** Says why the app wants a right before the system asks; the opener then asks the system. */
const CheckRightView = ({ state: { args, close } }: { state: Context }) => {
  // Only the exact word storage picks the storage texts; every other value shows those for the
  // camera.
  const { right, reason, picture } = texts[args.type === 'storage' ? 'storage' : 'camera'];
  return (
    <div className={styles.page}>
      <div className={styles.content}>
        <h1>{`“维莫拉播放器”申请调用\n你的${right}`}</h1>
        <p>{reason}</p>
        <AssetPicture name={picture} size={180} />
        <div className={styles.answers}>
          <button type="button" className={styles.refuse} onClick={() => close(false)}>
            拒绝
          </button>
          <GradientButton onClick={() => close(true)} borderRadius={4} padding="0" height={44}>
            允许
          </GradientButton>
        </div>
      </div>
    </div>
  );
};

export const CheckRightPage = definePage(CheckRightRoute, {
  // The page keeps nothing of its own, so the context itself serves as the state.
  createState: (context) => context,
  view: CheckRightView,
});
