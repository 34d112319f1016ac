/** A picture that the user chose from his own. */
export interface PickedPicture {
  /** With a dot: ".jpg". Empty where the file's name has none. */
  readonly ending: string;
  readonly content: Uint8Array<ArrayBuffer>;
}

const QUALITY = 0.85;

/** Lets the user choose one of his pictures; null when he goes back. */
export function pickPictureFile(): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = 'image/*';
    input.onchange = () => resolve(input.files?.[0] ?? null);
    input.oncancel = () => resolve(null);
    input.click();
  });
}

/** The same, made no larger than it needs to be. Fails for a file that is no picture. */
export async function pickPicture(
  maxWidth: number,
  maxHeight: number,
): Promise<PickedPicture | null> {
  const file = await pickPictureFile();
  if (!file) return null;
  const canvas = await drawPicture(file, maxWidth, maxHeight);
  const smaller = await canvas.convertToBlob({ type: file.type, quality: QUALITY });
  return {
    ending: /\.\w+$/.exec(file.name)?.[0].toLowerCase() ?? '',
    content: new Uint8Array(await smaller.arrayBuffer()),
  };
}

/** Draws a picture whole, at most as large as this. */
export async function drawPicture(
  file: Blob,
  maxWidth: number,
  maxHeight: number,
): Promise<OffscreenCanvas> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new Error('无法读取该图片');
  });
  const scale = Math.min(1, maxWidth / picture.width, maxHeight / picture.height);
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0, width, height);
  picture.close();
  return canvas;
}
