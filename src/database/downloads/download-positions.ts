import { forgetKeys } from '../../app/forget-keys';
import { host } from '../../host/current';
import type { DownloadTaskEntity } from './download-task-entity';

type File = Pick<DownloadTaskEntity, 'mediaPath' | 'thirdPartId'>;

const KEY = 'download_position_';

/** A film's part of the keys of all its files. */
const filmKey = (path: string) => `${KEY}${JSON.stringify(path)}`;
const keyOf = ({ mediaPath, thirdPartId }: File) => filmKey(mediaPath) + (thirdPartId ?? '');

/**
 * Where the user stopped in each file that he has downloaded, in milliseconds. The history knows it
 * too, but loses it when the film leaves the library.
 */
export const DownloadPositions = {
  get: async (file: File) => (await host().preferences.get<number>(keyOf(file))) ?? 0,
  set: (file: File, position: number) => host().preferences.set(keyOf(file), position),

  forget: (file: File) => host().preferences.remove(keyOf(file)),
  forgetFilm: (path: string) => forgetKeys(filmKey(path)),
  forgetAll: () => forgetKeys(KEY),
};
