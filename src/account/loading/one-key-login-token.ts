import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';
import { logcate } from '../../host/log';

/**
 * What the phone's carrier gives for a login without a code. Null: nothing, or this phone cannot;
 * "user_switch": the user wants to log in otherwise.
 */
export async function startOneKeyLoginToken(): Promise<string | null> {
  try {
    return await host().methodChannel('velmora_player').invoke<string>('start_onekey_login');
  } catch (error) {
    logcate(`startOneKeyLoginToken: ${errorText(error)}`);
    return null;
  }
}
