import { token } from '../app/locator';
import type { HttpClient } from '../base/http/http-client';
import { collectionOperations } from './collections';
import { historyAndFavouriteOperations } from './history-and-favourites';
import { loginDeviceOperations } from './login-devices';
import { musicCollectionOperations } from './music-collections';
import { createService, type Service } from './operation';
import { sourceAccountOperations } from './source-accounts';
import { titleLookupOperations } from './title-lookup';

/** All operations of the media API: a line for each subject's table. */
const mediaApiOperations = {
  ...sourceAccountOperations,
  ...loginDeviceOperations,
  ...historyAndFavouriteOperations,
  ...titleLookupOperations,
  ...collectionOperations,
  ...musicCollectionOperations,
};

export interface VelmoraApiService extends Service<typeof mediaApiOperations> {}
export const VelmoraApiService = token<VelmoraApiService>('VelmoraApiService');

export function createVelmoraApiService(client: HttpClient, address: string): VelmoraApiService {
  return createService(mediaApiOperations, client, address);
}
