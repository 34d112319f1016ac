import Back from '~icons/ic/round-arrow-back-ios-new';
import { appRouter } from '../app/navigator';
import { AssetPicture } from './pictures/asset-picture';
import { usePictureColor } from './pictures/use-picture-color';
import { TopStrip } from './top-strip';

interface PictureBarProps {
  /** The address of the page's picture; it may be empty. */
  picture: string;
  /** Where no picture tells its own. */
  usualColor: string;
  /** Opens the page's menu. */
  onMore?: (button: HTMLElement) => void;
}

/** The way back and the menu of a page that begins with a picture, on a ground in its colour. */
export const PictureBar = ({ picture, usualColor, onMore }: PictureBarProps) => (
  <TopStrip color={usePictureColor(picture, usualColor)}>
    <button type="button" aria-label="返回" onClick={() => appRouter.pop()}>
      <Back fontSize="small" />
    </button>
    {onMore && (
      <button type="button" aria-label="更多" onClick={(event) => onMore(event.currentTarget)}>
        <AssetPicture name="assets/images/ic_more.png" size={24} />
      </button>
    )}
  </TopStrip>
);
