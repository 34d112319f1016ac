/*
 * Ties the shared `UserCollections` class to the backend's calls for its two kinds, video
 * collections and playlists. The class holds the list and the rules for reloading it; what differs
 * here is which call is made, how its arguments are packed and which texts the user reads.
 */
import { token } from '../app/locator';
import type {
  CollectionRelateMediaVo,
  UserCollectionDetailVo,
  UserCollectionVo,
} from '../backend/collections';
import type {
  MusicCollectionRelateMediaVo,
  UserMusicCollectionDetailVo,
  UserMusicCollectionVo,
} from '../backend/music-collections';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { UserCollections } from './user-collections';

export type VideoCollections = UserCollections<
  UserCollectionDetailVo,
  CollectionRelateMediaVo,
  UserCollectionVo
>;
/**
 * Type and token share one name, so a single import serves both as the type and as the value to
 * look it up by.
 */
export const VideoCollections = token<VideoCollections>('VideoCollections');

export type Playlists = UserCollections<
  UserMusicCollectionDetailVo,
  MusicCollectionRelateMediaVo,
  UserMusicCollectionVo
>;
export const Playlists = token<Playlists>('Playlists');

/**
 * Renaming goes through the sync call with a list of one, which carries the collection's `sort`
 * and `status` along. Null is sent as 0, in keeping with `shown`, which sorts a null `sort` as 0
 * and leaves out a `status` other than 1.
 */
export const createVideoCollections = (api: VelmoraApiService): VideoCollections =>
  new UserCollections({
    list: () => api.getCollectionList(),
    create: (name) => api.addCollection({ name }),
    // There is no call of its own for a new name.
    rename: ({ sort, status }, id, name) =>
      api.syncCollections([{ id, name, sort: sort ?? 0, status: status ?? 0 }]),
    delete: (collectionId) => api.deleteCollections({ collectionId }),
    saveOrder: (order) => api.syncCollections(order),
    page: (collectionId, page) => api.getCollectionMediaPage({ collectionId, page }),
    add: (collectionId, entries) => api.addCollectionMedia({ collectionId }, entries),
    // No collection id is passed beside the entries: they carry it themselves, as `itemsOf` writes
    // it.
    remove: (entries) => api.removeCollectionMedia(entries),
    texts: { noId: '合集ID无效', notLoaded: '获取合集失败', noEntries: '获取合集详情失败' },
  });

export const createPlaylists = (api: VelmoraApiService): Playlists =>
  new UserCollections({
    list: () => api.getMusicCollectionList(),
    create: (name) => api.addMusicCollection({ name }),
    // This call needs just the id and the new name, so the collection itself is ignored.
    rename: (_, collectionId, name) => api.updateMusicCollection({ collectionId, name }),
    delete: (collectionId) => api.deleteMusicCollection({ collectionId }),
    saveOrder: (order) => api.syncMusicCollections(order),
    page: (collectionId, page) => api.getMusicCollectionPage({ collectionId, page }),
    add: (collectionId, entries) => api.addMusicToCollection({ collectionId }, entries),
    remove: (entries) => api.removeMusicFromCollection(entries),
    texts: { noId: '无效歌单ID', notLoaded: '加载歌单失败', noEntries: '加载歌单失败' },
  });
