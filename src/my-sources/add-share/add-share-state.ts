/*
 * Holds what is typed for a network share and takes it from there to the database, the backend and
 * the browsing page. The constructor shows defaults at once, and #fill puts in stored values later
 * without overwriting what was typed. pickPath lists the shares, lets the user choose, tests the
 * choice by listing its files and then saves; submit saves the path already chosen. Both do their
 * slow work through #try, which admits one task at a time and turns errors into warnings. What
 * differs between SMB and NFS is left to the ShareForm.
 */
import { makeObservable, observableRef, runInAction } from 'mobx';
import { AccountStatusUpdatedEvent, type AppEventBus } from '../../app/events';
import { appRouter } from '../../app/navigator';
import type { PageContext } from '../../app/page';
import { toJsonText } from '../../base/json';
import { Latest, type Step } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ContentType } from '../../routes/routes';
import { ZelDeviceError } from '../../sources/shares/zel-device-utils';
import { askBehindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { ShareFields, ShareForm } from './share-form';
import { chooseShare } from './share-sheet';

interface AddShareServices {
  readonly repository: DatabaseRepository;
  readonly events: Pick<AppEventBus, 'fire'>;
}

interface Args {
  readonly isEdit: boolean;
  readonly connectionId: string | null;
  readonly contentType: ContentType;
}

const FAILED = '连接失败: ';

/** Adds an SMB or NFS share, or changes a saved one. */
export class AddShareState {
  /**
   * MobX watches the reference alone, so a change must put a new object here; writing into the old
   * one would not redraw the page.
   */
  fields: ShareFields;
  /** As it is stored; null when one is added. */
  #edited: ShareFields | null = null;
  /** Stays when what was stored arrives late. */
  #typed: Partial<ShareFields> = {};
  readonly #work: Latest;
  #isBusy = false;

  constructor(
    readonly form: ShareForm,
    private readonly services: AddShareServices,
    private readonly context: Pick<PageContext<Args>, 'args' | 'scope' | 'close'>,
  ) {
    const login = { domain: '', username: '', password: '' };
    this.fields = { name: form.firstName, ip: '', ...login, sharePath: '' };
    makeObservable(this, { fields: observableRef });
    this.#work = new Latest(context.scope);
    // The constructor cannot wait for the database. The reading gets a Latest of its own, separate
    // from the one that #try runs tasks in.
    void this.#fill(new Latest(context.scope));
  }

  get isEdit(): boolean {
    return this.context.args.isEdit;
  }

  /**
   * An arrow function, so that the page can pass it on as a callback without losing this.
   */
  readonly close = () => this.context.close();

  change(typed: Partial<ShareFields>): void {
    this.#typed = { ...this.#typed, ...typed };
    this.#show(typed);
  }

  #show(fields: Partial<ShareFields>): void {
    // What was typed is spread last and wins. If the user types 'attic' while a row with the
    // address 'nas' is loading, 'attic' stays and the other fields come from the row.
    runInAction(() => (this.fields = { ...this.fields, ...fields, ...this.#typed }));
  }

  /**
   * An edit without an id counts as an adding, both when filling the form and when choosing the id
   * to save under.
   */
  get #editedId(): string | null {
    const { isEdit, connectionId } = this.context.args;
    return isEdit && connectionId ? connectionId : null;
  }

  /** What is edited, else the server that was added last: most people have one. */
  async #fill(reading: Latest): Promise<void> {
    const { repository } = this.services;
    const id = this.#editedId;
    try {
      await reading.run(async (step) => {
        const row = await step(
          id
            ? this.form.find(repository, id)
            : this.form.all(repository).then(([newest]) => newest),
        );
        if (!row) return;
        const fields = filled(row);
        // Kept as the measure for #save, which compares against it and takes its presence as the
        // sign of an edit.
        if (id) this.#edited = fields;
        // For an adding, name and path are left out: the name stays at the form's default, and the
        // path has to be chosen anew.
        const { name, sharePath, ...server } = fields;
        this.#show(id ? fields : server);
      });
    } catch (error) {
      if (id) warn(`加载设备信息失败: ${errorText(error)}`);
      else console.error(`加载最新 ${this.form.label} 连接失败: `, errorText(error));
    }
  }

  /** Asks the server for its shares, and connects to the one that is chosen. */
  readonly pickPath = async (): Promise<void> => {
    if (this.fields.ip === '') return warn('请先填写地址');
    // The cast keeps TypeScript from narrowing the variable to null, as it does not see that the
    // callback below assigns it.
    let shares = null as readonly string[] | null;
    const isAnswered = await this.#try('获取共享文件夹失败: ', async (step) => {
      const ask = () => this.form.shares(this.fields);
      shares = await step(askBehindBox('正在获取共享文件夹...', ask));
    });
    if (!isAnswered || !shares) return;
    if (shares.length === 0) return warn('未找到共享文件夹');
    // The choice lies between two runs of #try, so the busy mark is not held while the sheet is
    // open.
    const share = await chooseShare(shares);
    if (share !== undefined) await this.#try(FAILED, (step) => this.#connect(share, step));
  };

  async #connect(share: string, step: Step): Promise<void> {
    // Listing the files is the test of the connection. A null answer ends quietly, and an empty
    // list counts as a failure, so nothing is stored in either case.
    const ask = () => this.form.list(this.fields, share);
    const files = await step(askBehindBox('正在连接...', ask));
    if (files === null) return;
    if (files.length === 0) warn('连接失败，请检查设置');
    else await this.#save(share, step);
  }

  /** The button below the rows. */
  readonly submit = async (): Promise<void> => {
    const { sharePath } = this.fields;
    if (sharePath === '') warn('请选择共享路径');
    else await this.#try(FAILED, (step) => this.#save(sharePath, step));
  };

  /** False when it failed, when the page is gone, and for a second tap. */
  async #try(failure: string, task: (step: Step) => Promise<void>): Promise<boolean> {
    // A second tap is dropped, not queued. The mark is cleared in finally, so a failed task does
    // not block the next one.
    if (this.#isBusy) return false;
    this.#isBusy = true;
    try {
      return await this.#work.run(task);
    } catch (error) {
      warn(failure + (error instanceof ZelDeviceError ? String(error) : errorText(error)));
      return false;
    } finally {
      this.#isBusy = false;
    }
  }

  async #save(share: string, step: Step): Promise<void> {
    // The fields are taken once, before the first wait, so typing during the save does not mix
    // into the row.
    const { form, fields, services } = this;
    if (fields.name === '') return warn('请输入名称');
    if (fields.ip === '') return warn('请输入地址');
    // For SMB, 'movies' and '/movies/' both become '/movies', so one share does not get two ids; a
    // path that is already in this form stays as it is.
    const wanted = { ...fields, sharePath: form.pathOf(share) };
    // An edit keeps its id even when the address changes. A new share derives it from its fields,
    // which is how the search below finds a duplicate.
    const id = this.#editedId ?? form.idOf(wanted);
    if (this.#edited) {
      const isChanged = differs(wanted, this.#edited);
      if (isChanged) await this.#store(id, wanted, step);
      dialogHost.showToast(isChanged ? `成功修改${form.label}连接` : '未修改任何信息');
      this.close();
    } else if (await step(form.find(services.repository, id))) {
      warn(`该${form.label}连接已存在,请勿重复添加`);
    } else {
      await this.#store(id, wanted, step);
      const { contentType } = this.context.args;
      void appRouter.pushAndPopUntil(
        form.browse({ connectionId: id, contentType, isdelete: false }),
      );
    }
  }

  async #store(id: string, fields: ShareFields, step: Step): Promise<void> {
    const { repository, events } = this.services;
    const row = this.form.row(id, fields);
    // The throw comes before the backend copy and the event, so a row that was not stored is not
    // announced; #try shows the text.
    if ((await step(row.save(repository))) === 0) throw new Error('无法保存到手机');
    repository.shareAccount(
      {
        accountName: fields.name,
        configInfo: toJsonText(row.json),
        type: this.form.type,
        appUserId: id,
      },
      { isEdit: Boolean(this.#edited) },
    );
    events.fire(new AccountStatusUpdatedEvent());
  }
}

/**
 * Missing login values become empty strings, the same as in an untouched form, so differs does not
 * take null against blank for a change.
 */
function filled(row: Awaited<ReturnType<ShareForm['find']>> & object): ShareFields {
  const { name, ip, domain, username, password, sharePath } = row;
  const login = { domain: domain ?? '', username: username ?? '', password: password ?? '' };
  return { name, ip, ...login, sharePath };
}

function differs(one: ShareFields, other: ShareFields): boolean {
  return (Object.keys(one) as (keyof ShareFields)[]).some((key) => one[key] !== other[key]);
}

function warn(text: string): void {
  dialogHost.showToast(text, 'warning');
}
