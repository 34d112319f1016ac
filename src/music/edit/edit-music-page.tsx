/*
 * Lets the user correct the title and the artist of one song. The view writes each change of a
 * field into `EditMusic`, and saving hands the trimmed names to `saveSong` behind a box. After a
 * success an event is fired, a toast shows the resulting text and the page closes with the saved
 * song; after a failure it stays open with the entries as typed.
 */
import { makeAutoObservable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { AppEventBus, ScraperMediaUpdatedEvent } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { EditMusicRoute } from '../../routes/routes';
import { BorderlessTextField } from '../../ui/borderless-text-field';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { CorrectionLine, CorrectionPage, CorrectionSection } from '../../ui/forms/correction-page';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './edit-music-page.module.css';
import { saveSong } from './save-song';

class EditMusic {
  title: string;
  artist: string;
  isSaving = false;

  constructor(
    readonly song: ScraperMusicEntity,
    readonly close: (saved: ScraperMusicEntity) => void,
  ) {
    this.title = song.title ?? '';
    this.artist = song.artist ?? '';
    // Comes last, when the fields are set. `song` and `close` are left out, as neither is assigned
    // again and nothing has to be redrawn for them.
    makeAutoObservable(this, { song: false, close: false });
  }

  async save(): Promise<void> {
    const names = { title: this.title.trim(), artist: this.artist.trim() };
    // Both names are needed, and blanks alone do not count. If both are missing, the toast asks
    // for the title first.
    if (!names.title || !names.artist) {
      dialogHost.showToast(names.title ? '请输入艺术家' : '请输入歌名', 'warning');
      return;
    }
    // While this is set, the view gives its action no `run`, so the button cannot start a second
    // save.
    this.isSaving = true;
    const services = {
      api: locator.get(VelmoraApiService),
      repository: locator.get(DatabaseRepository),
    };
    try {
      // The text may also say that the server was not reached: a song saved on the device counts
      // as a success here, so the event and the closing follow.
      const { saved, text } = await behindBox('正在保存...', () =>
        saveSong(this.song, names, services),
      );
      locator.get(AppEventBus).fire(new ScraperMediaUpdatedEvent('music'));
      dialogHost.showToast(text);
      this.close(saved);
    } catch (error) {
      dialogHost.showToast(`保存失败: ${errorText(error)}`, 'warning');
    } finally {
      // After an `await` the code no longer runs inside the mobx action, so this change needs one
      // of its own.
      runInAction(() => {
        this.isSaving = false;
      });
    }
  }
}

const EditMusicView = observer(({ state }: { state: EditMusic }) => {
  const { path, album } = state.song;
  const save = () => inBackground(state.save());
  return (
    <CorrectionPage
      icon={<AssetPicture name="assets/images/orx/music_default.png" size={44} />}
      path={path}
      action={{ label: '保存', run: state.isSaving ? undefined : save }}
    >
      <CorrectionSection title="基本信息">
        <CorrectionLine label="歌名*">
          <BorderlessTextField
            value={state.title}
            hintText="请输入歌曲名称"
            onChange={(text) => {
              state.title = text;
            }}
          />
        </CorrectionLine>
        <CorrectionLine label="艺术家*">
          <BorderlessTextField
            value={state.artist}
            hintText="请输入艺术家"
            onChange={(text) => {
              state.artist = text;
            }}
          />
        </CorrectionLine>
      </CorrectionSection>
      {album?.trim() && (
        <p className={styles.note}>
          专辑（仅展示，修改歌名与艺术家后仍按当前专辑名请求封面）: {album.trim()}
        </p>
      )}
    </CorrectionPage>
  );
});

export const EditMusicPage = definePage(EditMusicRoute, {
  createState: ({ args, close }) => new EditMusic(args.musicEntity, close),
  view: EditMusicView,
});
