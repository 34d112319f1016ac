/*
 * Holds the form for a WebDAV server and carries a save from the typed text to a stored
 * connection. In edit mode the constructor starts reading the old connection, which fills the form
 * and is kept to compare against. A save builds a connection from the form, checks it, logs in,
 * stores it with the token and opens the server's files. Loading and saving run through one Latest
 * made for the page's scope, and their errors end as toasts.
 */
import { makeObservable, observableRef, runInAction } from 'mobx';
import { AccountStatusUpdatedEvent, type AppEventBus } from '../app/events';
import { appRouter } from '../app/navigator';
import type { PageContext } from '../app/page';
import { CryptoUtils } from '../base/crypto-utils';
import { inBackground } from '../base/in-background';
import { toJsonText } from '../base/json';
import { Latest, type Step } from '../base/latest';
import { errorText } from '../base/mask-secrets';
import { WebDavConnection } from '../database/connections/web-dav-connection';
import type { DatabaseRepository } from '../database/database-repository';
import { type AddShareArgs, WebDavShowRoute } from '../routes/routes';
import type { WebDavManager } from '../sources/webdav/web-dav-manager';
import { plainPath, rootPath } from '../sources/webdav/web-dav-paths';
import { askBehindBox, behindBox } from '../ui/dialogs/behind-box';
import { dialogHost } from '../ui/dialogs/dialog-host';

/** What the user types. */
export interface WebDavForm {
  readonly name: string;
  readonly protocol: 'http' | 'https';
  readonly host: string;
  readonly port: string;
  readonly username: string;
  readonly password: string;
  readonly path: string;
}

/**
 * With an empty port the URL is built without one, which leaves the protocol's default.
 */
const EMPTY: WebDavForm = {
  name: '我的WebDAV',
  protocol: 'http',
  host: '',
  port: '',
  username: '',
  password: '',
  path: '',
};

interface AddWebDavServices {
  readonly manager: Pick<WebDavManager, 'tryLogin' | 'saveConnection'>;
  readonly repository: Pick<DatabaseRepository, 'getWebDavConnection' | 'shareAccount'>;
  readonly events: Pick<AppEventBus, 'fire'>;
}

/** Adds a WebDAV server, or changes one. Nothing is stored before the server has let us in. */
export class AddWebDavState {
  /**
   * Replaced as a whole by each change: observableRef notices a new object, not a changed field.
   */
  form = EMPTY;
  /** The connection that is being changed; null for a new one. */
  #edited: WebDavConnection | null = null;
  #isSaving = false;
  readonly #latest: Latest;

  constructor(
    private readonly services: AddWebDavServices,
    private readonly context: Pick<PageContext<AddShareArgs>, 'args' | 'scope' | 'close'>,
  ) {
    makeObservable(this, { form: observableRef });
    this.#latest = new Latest(context.scope);
    if (this.#editedId) inBackground(this.#loadEditConnection(this.#editedId));
  }

  readonly change = (part: Partial<WebDavForm>): void => {
    this.form = { ...this.form, ...part };
  };
  readonly close = (): void => this.context.close();

  get isEdit(): boolean {
    return this.context.args.isEdit;
  }
  /**
   * Null also when edit mode comes without a connection id; the save then makes an id as for a new
   * connection.
   */
  get #editedId(): string | null {
    const { isEdit, connectionId } = this.context.args;
    return isEdit && connectionId ? connectionId : null;
  }

  async #loadEditConnection(id: string): Promise<void> {
    try {
      await this.#latest.run(async (step) => {
        const connection = await step(this.services.repository.getWebDavConnection(id));
        // With nothing stored under the id, the form stays as it was and #edited stays null.
        if (!connection) return;
        this.#edited = connection;
        // Code after an await no longer runs inside an action, so the change to the observable
        // form needs one of its own.
        runInAction(() => (this.form = formOf(connection)));
      });
    } catch (error) {
      dialogHost.showToast(`加载设备信息失败: ${errorText(error)}`, 'warning');
    }
  }

  /** A second tap must not log in a second time. */
  readonly save = async (): Promise<void> => {
    if (this.#isSaving) return;
    this.#isSaving = true;
    try {
      await this.#latest.run((step) => this.#save(step));
    } catch (error) {
      dialogHost.showToast(`连接失败: ${errorText(error)}`, 'warning');
    } finally {
      // Also reached after a warning or an error, so that the user can correct the form and try
      // again.
      this.#isSaving = false;
    }
  };

  async #save(step: Step): Promise<void> {
    const { manager, repository } = this.services;
    const connection = this.#connection();
    const problem = problemOf(this.form, connection);
    if (problem) return warn(problem);
    // Compared as text, for which the order of keys can matter: formOf lists them as EMPTY does,
    // and the spread in change keeps that order.
    if (this.#edited && toJsonText(this.form) === toJsonText(formOf(this.#edited))) {
      dialogHost.showToast('未修改任何信息');
      return this.close();
    }
    // Asked for new connections alone, since an edited one would find itself under its own id.
    if (!this.#edited && (await step(repository.getWebDavConnection(connection.id!)))) {
      return warn('该WebDAV连接已存在,请勿重复添加');
    }
    // Who leaves does not cut the login short: servers count those that fail.
    const logIn = () => manager.tryLogin(connection);
    const token = await step(askBehindBox('正在验证连接...', logIn));
    // Null ends the save without a message, while an empty token counts as a refused login and
    // gets a warning.
    if (token === null) return;
    if (!token) return warn('登录失败，请检查用户名和密码');
    // Without a path of the user's own, browsing begins where the server's files do.
    const path = plainPath(this.form.path) ? this.form.path : rootPath({ path: null, token });
    // The id was made from the path as typed. Somebody who leaves the path empty twice is
    // therefore still told of the duplicate, although the path from rootPath is what gets stored.
    await step(behindBox('正在保存...', () => this.#store({ ...connection, token, path })));
    dialogHost.showToast(this.#edited ? '成功修改WebDAV连接' : 'WebDAV配置已保存');
    const { contentType } = this.context.args;
    const shown = { connectionId: connection.id!, isdelete: false, contentType };
    void appRouter.pushAndPopUntil(WebDavShowRoute(shown));
  }

  #connection(): WebDavConnection {
    const { name, protocol, host, port, username, password, path } = this.form;
    const url = `${protocol}://${host}${port && `:${port}`}`;
    // An edit keeps its id even when the address changes, so it stays the same connection. For a
    // new one, equal address, user name and path give an equal id, on which the duplicate check
    // rests; name and password play no part.
    const id = this.#editedId ?? CryptoUtils.md5String(url + username + path);
    return WebDavConnection.create({
      ...{ id, name, url, username, password, path },
      createdAt: Date.now(),
    });
  }

  /** Other devices of the user find the connection at the backend, and log in by themselves. */
  async #store(connection: WebDavConnection): Promise<void> {
    const { manager, repository, events } = this.services;
    // Stored first: if this throws, nothing is shared and no event is fired.
    await manager.saveConnection(connection);
    repository.shareAccount(
      {
        accountName: connection.name,
        configInfo: toJsonText(WebDavConnection.toJson({ ...connection, token: null })),
        type: 'webdav',
        appUserId: connection.id!,
      },
      { isEdit: Boolean(this.#edited) },
    );
    events.fire(new AccountStatusUpdatedEvent());
  }
}

function warn(text: string): void {
  dialogHost.showToast(text, 'warning');
}

function formOf({ name, url, username, password, path }: WebDavConnection): WebDavForm {
  const { protocol, hostname, port } = new URL(url);
  return {
    name,
    protocol: protocol === 'https:' ? 'https' : 'http',
    host: hostname,
    port,
    username: username ?? '',
    password: password ?? '',
    path: path ?? '',
  };
}

/**
 * Name and host come before the address, so that an empty field gets a message of its own.
 */
function problemOf({ name, host }: WebDavForm, { url }: WebDavConnection): string | null {
  if (!name) return '请输入服务器名称';
  if (!host) return '请输入服务器IP';
  return isServerAddress(url) ? null : '服务器IP不正确';
}

/** A pasted link may hold a path, or a login that would then stand in every log. */
function isServerAddress(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { hostname, pathname, search, hash, username, password } = new URL(text);
  return hostname !== '' && pathname + search + hash + username + password === '/';
}
