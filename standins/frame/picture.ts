import sharp from 'sharp';
import { Reply } from './reply';

interface PictureOptions {
  /** In pixels; without it the picture is as large as it was drawn. */
  width?: number;
  /** Where there is nothing, what lies below shows. */
  isTransparent?: boolean;
  maxAge: number;
}

/**
 * A drawing as the pictures of real servers arrive. A browser would take an SVG apart on the page's
 * own thread, and the app would look slower than it is.
 */
export async function pictureReply(svg: string, options: PictureOptions): Promise<Reply> {
  const { width, isTransparent = false, maxAge } = options;
  const drawing = sharp(Buffer.from(svg)).resize({ width, withoutEnlargement: true });
  const picture = isTransparent ? drawing.png() : drawing.jpeg({ quality: 82 });
  return new Reply(200, await picture.toBuffer(), {
    'content-type': isTransparent ? 'image/png' : 'image/jpeg',
    'cache-control': `public, max-age=${maxAge}`,
  });
}
