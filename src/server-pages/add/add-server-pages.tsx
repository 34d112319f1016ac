/*
 * Turns three server descriptions into pages that share one form. The view reads its values from
 * the state and sends each edit back through `change`, while the state does the logging in and
 * storing. Adding and editing use the same rows and differ in title and button.
 */
import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage, type PageContext } from '../../app/page';
import { DatabaseRepository } from '../../database/database-repository';
import { EmbyRepositoryImpl } from '../../media-servers/emby-repository-impl';
import { AddEmbyRoute, AddFlybullRoute, AddJellyfinRoute } from '../../routes/routes';
import { ChoiceRow, FormPage, TextRow } from '../../ui/forms/form-rows';
import { AddServerState, type ServerFields } from './add-server-state';
import { embyForm, flybullForm, jellyfinForm, type ServerForm } from './server-forms';

/**
 * The keys are the values that `scheme` can take. `as const` keeps them literal, so a choice can
 * go to `change` without a cast.
 */
const protocols = [
  { key: 'http', label: 'HTTP' },
  { key: 'https', label: 'HTTPS' },
] as const;

const AddServerView = observer(({ state }: { state: AddServerState }) => {
  const { form, fields, change, isEdit } = state;
  // Binds a text row to one field by its key. `scheme` is left out because it is picked from two
  // choices, not typed.
  const row = (field: Exclude<keyof ServerFields, 'scheme'>) => ({
    value: fields[field],
    onChange: (value: string) => change({ [field]: value }),
  });
  return (
    <FormPage
      title={isEdit ? form.editTitle : form.title}
      onBack={state.close}
      action={{ label: isEdit ? '保存' : '添加', run: () => void state.save() }}
    >
      {form.hasName && <TextRow label="名称" hint="可选，默认使用服务器名称" {...row('name')} />}
      <TextRow label="地址" isRequired hint="请输入IP或域名" keyboard="url" {...row('host')} />
      <TextRow label="端口" keyboard="numeric" {...row('port')} />
      <TextRow label="用户名" hint="请输入用户名" {...row('username')} />
      <TextRow label="密码" hint="请输入密码" isSecret {...row('password')} />
      <ChoiceRow
        label="协议"
        choices={protocols}
        value={fields.scheme}
        onChange={(scheme) => change({ scheme })}
      />
    </FormPage>
  );
});

/**
 * Each call of `createState` builds a new state around its own page context, so what was typed in
 * one page does not turn up in another. The kind of server comes in through `form` alone.
 */
const addPage = (form: ServerForm) => ({
  createState: (context: PageContext<{ isEdit: boolean; connectionId: string | null }, void>) =>
    new AddServerState(
      form,
      {
        repository: locator.get(DatabaseRepository),
        servers: locator.get(EmbyRepositoryImpl),
        events: locator.get(AppEventBus),
      },
      context,
    ),
  view: AddServerView,
});

export const AddEmbyPage = definePage(AddEmbyRoute, addPage(embyForm));
export const AddJellyfinPage = definePage(AddJellyfinRoute, addPage(jellyfinForm));
export const AddFlybullPage = definePage(AddFlybullRoute, addPage(flybullForm));
