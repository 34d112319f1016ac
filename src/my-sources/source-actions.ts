/*
 * Decides which entries the menu of a connected source offers and carries out the one that was
 * picked. The lists depend on content type and source family, and the key of an entry is what the
 * action runner takes together with the source. Opening, importing and taking out of the library
 * all go through openSource, so a missing login or permission is dealt with there. A removal is
 * confirmed by the user first, then done, and followed by the reload that the caller handed in.
 */
import { appRouter } from '../app/navigator';
import { inBackground } from '../base/in-background';
import { errorText } from '../base/mask-secrets';
import { type ContentType, ListContentRoute } from '../routes/routes';
import type { ConnectedSource, SourceFamily } from '../sources/accounts/source-kind';
import type { SourceRemoval } from '../sources/accounts/source-removal';
import type { ActionOption } from '../ui/dialogs/action-menu';
import { behindBox } from '../ui/dialogs/behind-box';
import { showCommonDialog } from '../ui/dialogs/common-dialog';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { openSource } from './open-source';

type ActionKey =
  'import_library' | 'remove_library' | 'scraped_files' | 'edit_device' | 'remove_device';
type Option = ActionOption<ActionKey>;

const icon = (name: string) => `assets/images/${name}.png`;
const importVideos: Option = {
  key: 'import_library',
  label: '导入影视库',
  icon: icon('ic_export'),
};
const removeVideos: Option = {
  key: 'remove_library',
  label: '移出影视库',
  icon: icon('ic_logout'),
};
const scrapedFiles: Option = {
  key: 'scraped_files',
  label: '已整理文件',
  icon: icon('ic_folder_success'),
};
const edit: Option = { key: 'edit_device', label: '编辑设备', icon: icon('ic_edit') };
const remove: Option = {
  key: 'remove_device',
  label: '移除设备',
  icon: icon('ic_logout'),
  isDangerous: true,
};

/**
 * The phone has neither edit nor remove, and a drive has no edit. The actions rely on this: they
 * take the edit route and the removal question of a source for granted.
 */
const videoOptions: Record<SourceFamily, readonly Option[]> = {
  phone: [importVideos, { ...removeVideos, icon: icon('remove_lib') }, scrapedFiles],
  drive: [importVideos, removeVideos, scrapedFiles, remove],
  share: [importVideos, removeVideos, scrapedFiles, edit, remove],
  server: [edit, remove],
};
/**
 * Copies with other labels but the same keys, so the actions need not tell music from video.
 */
const musicOptions: readonly Option[] = [
  { ...importVideos, label: '导入音乐库' },
  { ...removeVideos, label: '移除音乐库', icon: icon('remove_lib') },
];

/**
 * For music the family plays no part: a drive and a server get the same two entries.
 */
export function getActionOptions(family: SourceFamily, contentType: ContentType) {
  return contentType === 'music' ? musicOptions : videoOptions[family];
}

/** What the menu of a source does. */
export class SourceActions {
  constructor(
    private readonly removal: SourceRemoval,
    private readonly contentType: ContentType,
    /** After a source was removed. */
    private readonly reload: () => Promise<unknown>,
  ) {}

  /**
   * An arrow property keeps its `this`, so it can be handed over as a bare callback.
   */
  readonly open = (source: ConnectedSource): void => this.#browse(source, false);

  /**
   * Returns at once; pages open and work goes on without being waited for. Importing and taking
   * out differ only in the isdelete flag given to the browsing page.
   */
  run(key: ActionKey, source: ConnectedSource): void {
    const { kind, id } = source;
    if (key === 'import_library') this.#browse(source, false);
    else if (key === 'remove_library') this.#browse(source, true);
    else if (key === 'edit_device') void appRouter.push(kind.edit!(id));
    else if (key === 'remove_device') this.#askToRemove(source);
    else {
      // What is left is scraped_files: the list is narrowed to this source by its type and
      // connection id.
      void appRouter.push(
        ListContentRoute({
          mediaType: 'all',
          title: source.name,
          scraperType: kind.type,
          connectionId: id,
          isShowBack: true,
        }),
      );
    }
  }

  #browse({ kind, id }: ConnectedSource, isdelete: boolean): void {
    inBackground(openSource(kind, id, { isdelete, contentType: this.contentType }));
  }

  /**
   * Nothing is removed here; the removal starts when the dialog calls `run`.
   */
  #askToRemove(source: ConnectedSource): void {
    const run = () => inBackground(this.remove(source));
    const style = { confirmText: '删除', confirmTextColor: 'var(--error)' };
    showCommonDialog(source.removalQuestion!, run, '提示', style);
  }

  /**
   * Resolves even when the removal fails, since the error ends in the log and a toast.
   */
  async remove(source: ConnectedSource): Promise<void> {
    try {
      // Both steps share one callback, so the page is reloaded only after the removal went
      // through.
      await behindBox(null, async () => {
        await this.removal.remove(source);
        await this.reload();
      });
    } catch (error) {
      console.log(`删除连接失败: ${errorText(error)}`);
      // The source is still there, and nothing else on the page says why.
      dialogHost.showToast(`删除失败: ${errorText(error)}`, 'warning');
    }
  }
}
