/*
 * Describes, for each of three kinds of media server, what a connection form needs to know: its
 * texts, its ports, and the repository calls that load, store and remove a connection. Code that
 * holds a `ServerForm` can work through `find`, `save`, `delete` and `toJson` without asking which
 * kind it has. The rows pass through as `EmbyConnectionEntity` whatever the kind, while each form
 * calls the repository methods of its own kind, so a row must go back through the form it came
 * from. The objects hold no state.
 */
import {
  EmbyConnectionUpdatedEvent,
  FlybullConnectionUpdatedEvent,
  JellyfinConnectionUpdatedEvent,
} from '../../app/events';
import { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { FlybullConnectionEntity } from '../../database/connections/flybull-connection-entity';
import { JellyfinConnectionEntity } from '../../database/connections/jellyfin-connection-entity';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ServiceType } from '../../routes/routes';

/** Where the form of one kind of server differs from the others. */
export interface ServerForm {
  /**
   * Also the plain value by which code can tell the forms apart, since they share one interface.
   */
  readonly type: ServiceType;
  readonly title: string;
  readonly editTitle: string;
  /** The user may name the server; else it names itself. */
  readonly hasName: boolean;
  /** Stands in the form at first. */
  readonly firstPort: string;
  /** Where none was typed. */
  readonly defaultPort: number;
  readonly defaultName: string;
  readonly knownAlready: string;
  /**
   * A class, not an instance: whoever announces a change makes a new event with no arguments.
   */
  readonly event: new () => object;
  /**
   * Resolves to null when the repository has no row for the id, so callers have to deal with that
   * before they fill a form.
   */
  find(repository: DatabaseRepository, id: string): Promise<EmbyConnectionEntity | null>;
  save(repository: DatabaseRepository, row: EmbyConnectionEntity): Promise<unknown>;
  delete(repository: DatabaseRepository, id: string): Promise<void>;
  /** As the backend keeps it. */
  toJson(row: EmbyConnectionEntity): object;
}

export const embyForm: ServerForm = {
  type: 'emby',
  title: '添加Emby',
  editTitle: '添加Emby',
  hasName: true,
  firstPort: '',
  defaultPort: 8880,
  defaultName: '我的Emby',
  knownAlready: '该Emby连接已存在,请勿重复添加',
  event: EmbyConnectionUpdatedEvent,
  find: (repository, id) => repository.getEmbyConnection(id),
  // Called as a method of the repository, which keeps its `this`; the bare method put here would
  // lose it.
  save: (repository, row) => repository.saveEmbyConnection(row),
  delete: (repository, id) => repository.deleteEmbyConnection(id),
  toJson: EmbyConnectionEntity.toJson,
};

export const jellyfinForm: ServerForm = {
  type: 'jellyfin',
  title: '添加Jellyfin',
  editTitle: '添加Jellyfin',
  hasName: false,
  firstPort: '8096',
  defaultPort: 8096,
  defaultName: '我的Jellyfin',
  knownAlready: '该Jellyfin连接已存在,请勿重复添加',
  event: JellyfinConnectionUpdatedEvent,
  find: (repository, id) => repository.getJellyfinConnection(id),
  // The row is typed as an Emby one but lands among the Jellyfin connections, because this method
  // alone decides where it goes.
  save: (repository, row) => repository.saveJellyfinConnection(row),
  delete: (repository, id) => repository.deleteJellyfinConnection(id),
  toJson: JellyfinConnectionEntity.toJson,
};

export const flybullForm: ServerForm = {
  type: 'flybull',
  title: '添加飞牛服务器',
  editTitle: '编辑飞牛服务器',
  hasName: false,
  firstPort: '443',
  defaultPort: 8880,
  defaultName: '我的Flybull',
  knownAlready: '该飞牛连接已存在,请勿重复添加',
  event: FlybullConnectionUpdatedEvent,
  find: (repository, id) => repository.getFlybullConnection(id),
  save: (repository, row) => repository.saveFlybullConnection(row),
  delete: (repository, id) => repository.deleteFlybullConnection(id),
  toJson: FlybullConnectionEntity.toJson,
};
