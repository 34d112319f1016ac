/*
 * Joins the operation tables of all subjects into one and builds a single typed service for the
 * media API. Each subject keeps its own paths and readers, and callers see one object with all the
 * methods. The spreads share one namespace: if two tables used the same key, the later one would
 * silently replace the earlier, so operation names must be unique across them.
 */
import { token } from '../app/locator';
import type { HttpClient } from '../base/http/http-client';
import { createService, type Service } from '../base/http/operation';
import { childModeOperations } from './child-mode';
import { collectionOperations } from './collections';
import { historyAndFavouriteOperations } from './history-and-favourites';
import { loginDeviceOperations } from './login-devices';
import { mediaDetailOperations } from './media-details';
import { musicCollectionOperations } from './music-collections';
import { musicDetailOperations } from './music-details';
import { musicResultOperations } from './music-results';
import { recommendationOperations } from './recommendations';
import { scanResultOperations } from './scan-results';
import { skipPointOperations } from './skip-points';
import { sourceAccountOperations } from './source-accounts';
import { subtitleOperations } from './subtitles';
import { titleLookupOperations } from './title-lookup';

/** All operations of the media API: a line for each subject's table. */
const mediaApiOperations = {
  ...sourceAccountOperations,
  ...loginDeviceOperations,
  ...historyAndFavouriteOperations,
  ...titleLookupOperations,
  ...scanResultOperations,
  ...musicResultOperations,
  ...mediaDetailOperations,
  ...collectionOperations,
  ...musicCollectionOperations,
  ...musicDetailOperations,
  ...skipPointOperations,
  ...subtitleOperations,
  ...recommendationOperations,
  ...childModeOperations,
};

/**
 * Callers can ask for a part of this with `Pick`, as RecommendList does, which keeps their tests
 * down to a small mock.
 */
export interface VelmoraApiService extends Service<typeof mediaApiOperations> {}
export const VelmoraApiService = token<VelmoraApiService>('VelmoraApiService');

/**
 * The address is a parameter, so the table itself holds only paths.
 */
export function createVelmoraApiService(client: HttpClient, address: string): VelmoraApiService {
  return createService(mediaApiOperations, client, address);
}
