/*
 * Holds what is typed into the form for a media server and carries it through to a stored
 * connection. `save` checks host and port, logs in at the server, and then stores the row, queues
 * a copy for the backend and fires the form's event. The connection id is derived from the user
 * and the host, and it decides whether a server is new, known already or has moved. When editing,
 * the stored row is loaded into the fields first.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { AppEventBus } from '../../app/events';
import { appRouter } from '../../app/navigator';
import type { PageContext } from '../../app/page';
import { CryptoUtils } from '../../base/crypto-utils';
import { inBackground } from '../../base/in-background';
import { toJsonText } from '../../base/json';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { DatabaseRepository } from '../../database/database-repository';
import type { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import { baseAddress, isServerName } from '../../media-servers/media-server-compat';
import { EmbyShowRoute } from '../../routes/routes';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { ServerForm } from './server-forms';

/** What the user types. */
export interface ServerFields {
  readonly name: string;
  readonly host: string;
  readonly port: string;
  readonly username: string;
  readonly password: string;
  readonly scheme: 'http' | 'https';
}

interface AddServerServices {
  readonly repository: DatabaseRepository;
  readonly servers: Pick<EmbyRepositoryImpl, 'logIn'>;
  readonly events: Pick<AppEventBus, 'fire'>;
}

type Context = Pick<
  PageContext<{ isEdit: boolean; connectionId: string | null }>,
  'args' | 'scope' | 'close'
>;

/**
 * Thirty days in milliseconds, counted from the moment of login on this device's clock.
 */
const LOGIN_HOLDS = 30 * 24 * 60 * 60 * 1000;

/** Adds a media server, or changes one. Nothing is stored before it has let us in. */
export class AddServerState {
  /**
   * Replaced as a whole and not changed in place: it is observed by reference, so a write to a
   * single property would not redraw the page.
   */
  fields: ServerFields;
  isSaving = false;

  constructor(
    readonly form: ServerForm,
    private readonly services: AddServerServices,
    private readonly context: Context,
  ) {
    this.fields = {
      ...{ name: '', host: '', port: form.firstPort },
      ...{ username: '', password: '', scheme: 'http' },
    };
    makeObservable(this, { fields: observableRef, isSaving: observable });
    if (this.#editedId) inBackground(this.#loadEditConnection(this.#editedId));
  }

  /**
   * Keeps the fields that `part` does not name. It is an arrow property because the view takes it
   * off the state and calls it alone.
   */
  readonly change = (part: Partial<ServerFields>): void => {
    this.fields = { ...this.fields, ...part };
  };
  readonly close = (): void => this.context.close();

  get isEdit(): boolean {
    return this.context.args.isEdit;
  }
  /**
   * Null when adding, even if an id was passed, and when the id is empty.
   */
  get #editedId(): string | null {
    return (this.isEdit && this.context.args.connectionId) || null;
  }

  /**
   * Anything but plain digits, an empty field included, gives the form's default port. So "80a"
   * becomes the default, while "80960" stays 80960 and is refused by `problemOf`.
   */
  get #port(): number {
    const typed = this.fields.port.trim();
    return /^\d+$/.test(typed) ? Number(typed) : this.form.defaultPort;
  }

  async #loadEditConnection(id: string): Promise<void> {
    try {
      await new Latest(this.context.scope).run(async (step) => {
        // When no row is found, the fields stay as the constructor set them.
        const row = await step(this.form.find(this.services.repository, id));
        if (row) runInAction(() => this.change(fieldsOf(row)));
      });
    } catch (error) {
      dialogHost.showToast(`加载设备信息失败: ${errorText(error)}`, 'warning');
    }
  }

  /** The box over the page stays until all is done: a login that went through must be kept. */
  readonly save = async (): Promise<void> => {
    // A second tap during the first save would log in again, and a new login may end the one
    // before.
    if (this.isSaving) return;
    const problem = problemOf(this.fields.host.trim(), this.#port);
    if (problem) return dialogHost.showToast(problem, 'warning');
    this.isSaving = true;
    try {
      const connectionId = await behindBox('正在连接...', () => this.#save());
      if (!connectionId) return dialogHost.showToast(this.form.knownAlready, 'warning');
      dialogHost.showToast('添加成功！');
      const { type: serviceType } = this.form;
      // Not awaited, so `isSaving` is cleared without waiting for the navigation.
      void appRouter.pushAndPopUntil(EmbyShowRoute({ connectionId, serviceType }));
    } catch (error) {
      dialogHost.showToast(`添加失败: ${errorText(error)}`, 'warning');
    } finally {
      runInAction(() => (this.isSaving = false));
    }
  };

  /** Answers the connection's id; null when there is such a connection already. */
  async #save(): Promise<string | null> {
    const { form, services } = this;
    const { repository } = services;
    const row = await this.#logIn();
    const id = row.id!;
    // Not looked up when editing: with user and host unchanged, the id is that of the very row
    // being edited, which would then pass for a duplicate.
    const known = this.isEdit ? null : await form.find(repository, id);
    if (known) {
      // The server may have ended the old login with this one. A copy of it on another port has not.
      const { accessToken, tokenExpiry } = row;
      const isSameServer = baseAddress(known) === baseAddress(row);
      // Just the token and its expiry are taken over; name, password and the rest stay as they
      // were stored.
      if (isSameServer) await this.#store({ ...known, accessToken, tokenExpiry });
      return null;
    }
    // First, because it can be refused: the user would then have both.
    const old = this.#editedId;
    // With the same id the row is saved again under its old key, and nothing has to go. Another
    // host gives another id, so the old row is deleted; if that throws, the new one is not stored.
    if (old && old !== id) await form.delete(repository, old);
    await this.#store(row);
    return id;
  }

  /** The user's other devices need the login, too: it may have ended theirs. */
  async #store(row: EmbyConnectionEntity): Promise<void> {
    const { form, services, fields } = this;
    await form.save(services.repository, row);
    // The copy counts as an edit when the id has stayed the same. After a move to another host it
    // goes out as a new account.
    services.repository.shareAccount(
      {
        accountName: fields.username,
        configInfo: toJsonText(form.toJson(row)),
        type: form.type,
        appUserId: row.id!,
      },
      { isEdit: row.id === this.#editedId },
    );
    services.events.fire(new form.event());
  }

  /**
   * The connection id is the MD5 of user id and host, without the port. One user id on one host
   * thus gets the same id on ports 8096 and 8097, and this is how `#save` recognises a known
   * server. The name falls back from the typed one to the server's own, then to the form's
   * default.
   */
  async #logIn(): Promise<EmbyConnectionEntity> {
    const { scheme, name } = this.fields;
    const { form } = this;
    const host = this.fields.host.trim();
    const port = this.#port;
    // An empty field is sent and stored as null; `fieldsOf` turns it back into empty text.
    const username = this.fields.username || null;
    const password = this.fields.password || null;
    const place = { scheme, host, port, serviceType: form.type };
    const { id, ...login } = await this.services.servers.logIn(place, { username, password });
    const now = Date.now();
    return EmbyConnectionEntity.create({
      ...{ scheme, host, port, username, password, ...login },
      id: CryptoUtils.md5String(id + host),
      userId: id,
      name: (form.hasName && name.trim()) || login.serverName || form.defaultName,
      tokenExpiry: now + LOGIN_HOLDS,
      createdAt: now,
    });
  }
}

/**
 * Expects a trimmed host. The port comes from `#port`, which yields typed digits or the default,
 * so it cannot be negative and just the upper bound is checked.
 */
function problemOf(host: string, port: number): string | null {
  if (!host) return '请输入地址';
  if (!isServerName(host)) return '地址不正确，请输入IP或域名';
  return port > 65_535 ? '端口不正确' : null;
}

/**
 * The way back from a stored row to the form. Any scheme other than https is shown as http.
 */
function fieldsOf(row: EmbyConnectionEntity): ServerFields {
  return {
    name: row.name,
    host: row.host,
    port: `${row.port}`,
    username: row.username ?? '',
    password: row.password ?? '',
    scheme: row.scheme === 'https' ? 'https' : 'http',
  };
}
