/*
 * Builds the SMB page and the NFS page from one view and one state class. The ShareForm given to
 * page decides the texts, whether login rows appear and how the server is asked. Typing goes
 * through state.change, while the path comes from state.pickPath, and the action button runs
 * state.submit.
 */
import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage, type PageContext } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import { AddNfsRoute, AddSmbRoute, type ContentType } from '../../routes/routes';
import { FormPage, PickRow, TextRow } from '../../ui/forms/form-rows';
import { AddShareState } from './add-share-state';
import { nfsForm, type ShareForm, smbForm } from './share-form';

type Args = { isEdit: boolean; connectionId: string | null; contentType: ContentType };

/**
 * AddShareView is a const declared further down, so page may be called only after that declaration
 * has run, as the two exports at the end do.
 */
function page(form: ShareForm) {
  return {
    createState: (context: PageContext<Args, void>) =>
      new AddShareState(
        form,
        {
          repository: locator.get(DatabaseRepository),
          events: locator.get(AppEventBus),
        },
        context,
      ),
    view: AddShareView,
  };
}

const AddShareView = observer(({ state }: { state: AddShareState }) => {
  const { form, fields } = state;
  // Ties a text row to one field: with the key 'ip', typing 'nas' calls change({ ip: 'nas' }) and
  // leaves the other fields as they are.
  const row = (key: keyof typeof fields) => ({
    value: fields[key],
    onChange: (value: string) => state.change({ [key]: value }),
  });
  return (
    <FormPage
      title={`添加${form.label}`}
      onBack={state.close}
      action={{ label: state.isEdit ? '保存' : '添加', run: () => inBackground(state.submit()) }}
    >
      <TextRow label="名称" isRequired hint={form.firstName} {...row('name')} />
      <TextRow label="地址" isRequired hint="请输入IP或域名" keyboard="url" {...row('ip')} />
      {form.hasLogin && (
        <>
          <TextRow label="用户名" hint="选填" {...row('username')} />
          <TextRow label="密码" hint="选填" isSecret {...row('password')} />
          <TextRow label="域" hint="选填" {...row('domain')} />
        </>
      )}
      <PickRow
        label="路径"
        value={fields.sharePath}
        hint="点击选择共享路径"
        onTap={() => inBackground(state.pickPath())}
      />
    </FormPage>
  );
});

export const AddSmbPage = definePage(AddSmbRoute, page(smbForm));
export const AddNfsPage = definePage(AddNfsRoute, page(nfsForm));
