import { token } from '../app/locator';
import type { HttpClient } from '../base/http/http-client';
import { historyAndFavouriteOperations } from './history-and-favourites';
import { loginDeviceOperations } from './login-devices';
import { createService, type Service } from './operation';
import { sourceAccountOperations } from './source-accounts';

/** All operations of the media API: a line for each subject's table. */
const mediaApiOperations = {
  ...sourceAccountOperations,
  ...loginDeviceOperations,
  ...historyAndFavouriteOperations,
};

export interface VelmoraApiService extends Service<typeof mediaApiOperations> {}
export const VelmoraApiService = token<VelmoraApiService>('VelmoraApiService');

export function createVelmoraApiService(client: HttpClient, address: string): VelmoraApiService {
  return createService(mediaApiOperations, client, address);
}
