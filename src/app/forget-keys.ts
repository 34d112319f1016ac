import { host } from '../host/current';

/** Removes all preferences whose keys begin so. */
export async function forgetKeys(prefix: string): Promise<void> {
  const { preferences } = host();
  const keys = await preferences.keys(prefix);
  await Promise.all(keys.map((key) => preferences.remove(key)));
}
