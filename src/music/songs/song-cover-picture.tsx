import { AssetPicture, hasAssetPicture } from '../../ui/pictures/asset-picture';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';

interface SongCoverProps {
  /** A web address, the name of one of the app's pictures, or "". */
  cover: string;
  size: number;
  borderRadius?: number | string;
  /** Where there is no cover, or none comes. */
  defaultAsset?: string;
}

/** The square picture of a song, an album or an artist. */
export function SongCover(props: SongCoverProps) {
  const { cover, size, borderRadius = 6 } = props;
  const { defaultAsset = 'assets/images/orx/music_default.png' } = props;
  if (!/^http/i.test(cover)) {
    const name = hasAssetPicture(cover) ? cover : defaultAsset;
    return <AssetPicture name={name} size={size} style={{ flex: 'none', borderRadius }} />;
  }
  return (
    <CachedImageWidget
      imageUrl={cover}
      width={size}
      height={size}
      {...{ borderRadius, defaultAsset }}
    />
  );
}
