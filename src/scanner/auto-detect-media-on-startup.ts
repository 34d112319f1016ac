import { host } from '../host/current';

const KEY = 'auto_detect_media_on_startup';
let kept: boolean | null = null;

/** Whether the home tab starts the saved scan tasks again when the app has started. */
export async function getAutoDetectMediaOnStartup(): Promise<boolean> {
  kept ??= (await host().preferences.get<boolean>(KEY)) ?? false;
  return kept;
}

export async function setAutoDetectMediaOnStartup(enabled: boolean): Promise<void> {
  await host().preferences.set(KEY, enabled);
  kept = enabled;
}
