/*
 * Names the preference and the folder kept for the profile's header picture, and clears both.
 */
import type { Files, Host } from '../../host/host';

export const PICTURE_PATH = 'profile_background_image_path';

export async function pictureFolder(files: Pick<Files, 'folders'>): Promise<string> {
  return `${(await files.folders()).documents}/profile_images`;
}

/** The next user has the built-in one. */
export async function removeHeaderPicture({
  files,
  preferences,
}: Pick<Host, 'files' | 'preferences'>): Promise<void> {
  // The preference goes first, so a failure to remove the folder cannot leave it behind.
  await preferences.remove(PICTURE_PATH);
  await files.remove(await pictureFolder(files));
}
