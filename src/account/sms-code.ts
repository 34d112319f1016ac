import { newLoginBody } from '../backend/account-records';
import type { AccountServices } from './account-services';

/** How long nobody can ask for another code, in seconds. */
export const CODE_PAUSE = 60;
export const PHONE_LENGTH = 11;

/** What the backend says when it sends no code; null when it does. */
export async function requestCode(
  api: Pick<AccountServices['api'], 'getCaptcha'>,
  phone: string,
  refusal: string,
): Promise<string | null> {
  try {
    const { data, response } = await api.getCaptcha(newLoginBody(phone));
    return response.status === 200 && data.code === 200 ? null : data.msg || refusal;
  } catch {
    return refusal;
  }
}
