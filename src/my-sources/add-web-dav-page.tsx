/*
 * Shows the form for a WebDAV server and leaves all decisions to AddWebDavState. The rows read
 * state.form and report typing through change, and the action button calls save, for a new server
 * as for an edited one. The state gets its manager, database and events from the locator when the
 * page is created.
 */
import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { definePage } from '../app/page';
import { DatabaseRepository } from '../database/database-repository';
import { AddWebDavRoute } from '../routes/routes';
import { WebDavManager } from '../sources/webdav/web-dav-manager';
import { ChoiceRow, FormPage, TextRow } from '../ui/forms/form-rows';
import { AddWebDavState, type WebDavForm } from './add-web-dav-state';

/**
 * Declared as const so that the keys keep their literal types and the chosen one fits the protocol
 * field.
 */
const protocols = [
  { key: 'http', label: 'HTTP' },
  { key: 'https', label: 'HTTPS' },
] as const;

const AddWebDavView = observer(({ state }: { state: AddWebDavState }) => {
  const { form, change, isEdit } = state;
  // The protocol is excluded because it is picked from two choices, not typed. For 'port', typing
  // '5244' calls change({ port: '5244' }).
  const row = (field: Exclude<keyof WebDavForm, 'protocol'>) => ({
    value: form[field],
    onChange: (value: string) => change({ [field]: value }),
  });
  return (
    <FormPage
      title="添加WebDAV"
      onBack={state.close}
      action={{ label: isEdit ? '保存' : '添加', run: () => void state.save() }}
    >
      <TextRow label="名称" isRequired hint="我的WebDAV" {...row('name')} />
      <ChoiceRow
        label="协议"
        choices={protocols}
        value={form.protocol}
        onChange={(protocol) => change({ protocol })}
      />
      <TextRow
        label="服务器IP"
        isRequired
        hint="请输入服务器IP地址"
        keyboard="url"
        {...row('host')}
      />
      <TextRow label="端口" keyboard="numeric" {...row('port')} />
      <TextRow label="用户名" hint="请输入用户名" {...row('username')} />
      <TextRow label="密码" hint="请输入密码" isSecret {...row('password')} />
      <TextRow label="挂载路径" hint="/" {...row('path')} />
    </FormPage>
  );
});

/**
 * The context supplies the arguments, the scope and close, so each opened page gets a state of its
 * own.
 */
export const AddWebDavPage = definePage(AddWebDavRoute, {
  createState: (context) =>
    new AddWebDavState(
      {
        manager: locator.get(WebDavManager),
        repository: locator.get(DatabaseRepository),
        events: locator.get(AppEventBus),
      },
      context,
    ),
  view: AddWebDavView,
});
