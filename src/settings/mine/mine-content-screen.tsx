/*
 * Draws the user's own tab: a header with picture, avatar and names, then the tiles and the
 * grouped menu. createMine builds the two objects behind it, and the screen receives them as a
 * prop, so drawing again does not make new ones. The header changes the background and the
 * nickname through MineState, while its scan button starts the television login. What the tiles
 * and menu entries do is defined with the menu; here they are only drawn and run.
 */
import { observer } from 'mobx-react-lite';
import ChevronRight from '~icons/ic/round-chevron-right';
import { TelevisionLogin } from '../../account/television/television-login';
import { locator } from '../../app/locator';
import { ApiRepository } from '../../backend/api-repository';
import { CurrentUser } from '../../backend/current-user';
import { inBackground } from '../../base/in-background';
import type { Scope } from '../../base/scope';
import { host } from '../../host/current';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { pickPicture } from '../../ui/pictures/pick-picture';
import { TopStrip } from '../../ui/top-strip';
import styles from './mine-content-screen.module.css';
import { mineMenu, mineTiles } from './mine-menu';
import { MineState } from './mine-state';
import { showNicknameDialog } from './nickname-dialog';

/**
 * Both objects belong to whoever called createMine and have to outlive single renders, or the
 * state would start afresh each time.
 */
export interface Mine {
  state: MineState;
  television: TelevisionLogin;
}

/**
 * The registry and the host are asked when this is called and not on import, so both have to be
 * set up before the call. Only the television login gets the scope, so MineState cannot tie any
 * cleanup to it.
 */
export function createMine(scope: Scope): Mine {
  const api = locator.get(ApiRepository);
  const user = locator.get(CurrentUser);
  const { permissions, preferences } = host();
  return {
    state: new MineState({ user, api, host: host(), pickPicture }),
    television: new TelevisionLogin({ api, permissions, preferences }, scope),
  };
}

/** The last tab: who is logged in, and the way to everything that is set once. */
export const MineContentScreen = ({ mine: { state, television } }: { mine: Mine }) => (
  <div className={styles.screen}>
    <TopStrip picture={state.top} />
    <Header state={state} scan={() => inBackground(television.scan())} />
    <div className={styles.body}>
      <div className={styles.tiles}>
        {mineTiles.map(({ label, icon, run }) => (
          <button key={label} type="button" onClick={run}>
            <AssetPicture name={`assets/images/${icon}.png`} size={48} />
            {label}
          </button>
        ))}
      </div>
      {mineMenu(state).map(({ title, items }) => (
        <section key={title}>
          <h2>{title}</h2>
          <div className={styles.group}>
            {items.map(({ label, icon, run }) => (
              <button key={label} type="button" onClick={run}>
                <AssetPicture name={`assets/images/${icon}.png`} size={24} />
                <span>{label}</span>
                <ChevronRight className={styles.chevron} />
              </button>
            ))}
          </div>
        </section>
      ))}
    </div>
  </div>
);

/**
 * One element serves both while the avatar loads and when it fails. React elements do not change,
 * so sharing it is fine; its 72 pixels match the avatar's size, which keeps the header from
 * jumping.
 */
const nobody = <AssetPicture name="assets/images/profile_profile_picture.png" size={72} />;

/**
 * The observer is put on the header and not on the whole screen, so a new picture, avatar or name
 * redraws just this part. Values read in MineContentScreen itself are not tracked; one that must
 * stay current there needs its own observer. Without a picture address, null or empty, the
 * built-in background is drawn.
 */
const Header = observer(({ state, scan }: { state: MineState; scan: () => void }) => (
  <header className={styles.header}>
    {state.pictureAddress ? (
      <img className={styles.picture} src={state.pictureAddress} alt="" />
    ) : (
      <AssetPicture className={styles.picture} name="assets/images/profile_bg.png" cover />
    )}
    <div className={styles.actions}>
      <button type="button" aria-label="更换背景" onClick={() => void state.changePicture()}>
        <AssetPicture name="assets/images/ic_image_exit.png" size={22} />
      </button>
      <button type="button" aria-label="扫一扫" onClick={scan}>
        <AssetPicture name="assets/images/ic_scan_code.png" size={22} />
      </button>
    </div>
    <div className={styles.profile}>
      <CachedImageWidget
        imageUrl={state.avatar}
        width={72}
        height={72}
        borderRadius="50%"
        placeholderView={nobody}
        errorView={nobody}
      />
      <div className={styles.names}>
        <button type="button" aria-label="修改昵称" onClick={() => showNicknameDialog(state)}>
          <b>{state.nickName}</b>
          <AssetPicture name="assets/images/ic_name_edit.png" size={18} />
        </button>
        <small>账号：{state.userName}</small>
      </div>
    </div>
  </header>
));
