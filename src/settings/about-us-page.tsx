/*
 * Draws the page with the app and player versions, contact details that can be copied, the buttons
 * to leave the account and the links to the policy and the agreement. createState collects what
 * the view needs from the registry and the host, and definePage pairs the two. Only Versions
 * follows later changes, since AboutUsState fills in its numbers after the page is drawn; the
 * contact values stay as they were first read.
 */
import { observer } from 'mobx-react-lite';
import { launchPrivacyPolicy, launchUserAgreement } from '../account/consent/login-dialog';
import { showLogoutDialog, showUnregisterDialog } from '../account/leave-account';
import { locator } from '../app/locator';
import { definePage } from '../app/page';
import { Sessions } from '../app/sessions';
import { ApiRepository } from '../backend/api-repository';
import { CurrentUser } from '../backend/current-user';
import { host } from '../host/current';
import { VelmoraPlayer } from '../player/velmora-player';
import { AboutUsRoute } from '../routes/routes';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { Page } from '../ui/page';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { SettingGroup } from '../ui/settings/setting-page';
import styles from './about-us-page.module.css';
import { AboutUsState } from './about-us-state';

function createState() {
  // The info may be missing, and so may each field in it; both cases end in an empty string. The
  // strings are taken out here, so a later change of the info does not reach a state already made.
  const { info } = locator.get(CurrentUser);
  const services = { sessions: locator.get(Sessions), api: locator.get(ApiRepository) };
  return {
    about: new AboutUsState({ device: host().device, player: locator.get(VelmoraPlayer) }),
    email: info?.emailContact ?? '',
    channel: info?.qqChannelNum ?? '',
    fans: info?.qqFansNum ?? '',
    logout: () => showLogoutDialog(services),
    unregister: () => showUnregisterDialog(services),
  };
}

type State = ReturnType<typeof createState>;

const AboutUsView = ({ state }: { state: State }) => (
  <Page title="关于我们" className={styles.page}>
    <div className={styles.body}>
      <Versions about={state.about} />
      <SettingGroup title="投诉反馈">
        <Contact name="邮箱号" value={state.email} copied="已复制邮箱" />
      </SettingGroup>
      <SettingGroup title="交流学习">
        <Contact name="QQ频道号" value={state.channel} copied="已复制QQ频道号" />
        <Contact name="QQ粉丝群" value={state.fans} copied="已复制QQ粉丝群" />
      </SettingGroup>
      <div className={styles.ways}>
        <button type="button" onClick={state.unregister}>
          注销账号
        </button>
        <button type="button" onClick={state.logout}>
          退出登录
        </button>
      </div>
    </div>
    <Footer />
  </Page>
);

/**
 * It has to be an observer because both versions start with a default and change once they are
 * loaded. tapIcon can be passed bare since it is an arrow function held in a field and keeps its
 * own this.
 */
const Versions = observer(({ about }: { about: AboutUsState }) => (
  <div className={styles.versions}>
    <button type="button" aria-label="应用图标" onClick={about.tapIcon}>
      <AssetPicture name="assets/images/app_icon.png" size={80} />
    </button>
    <h2>维莫拉播放器</h2>
    <p>应用版本 {about.appVersion}</p>
    <p>播放库版本 {about.libVersion}</p>
  </div>
));

interface ContactProps {
  name: string;
  value: string;
  /** Said when it has been copied. */
  copied: string;
}

function Contact({ name, value, copied }: ContactProps) {
  async function copy(): Promise<void> {
    try {
      // A browser may refuse access to the clipboard, which rejects here and leads to the warning.
      // Because the write is awaited, the success toast cannot come before the text is written.
      await navigator.clipboard.writeText(value);
      dialogHost.showToast(copied);
    } catch {
      dialogHost.showToast('复制失败', 'warning');
    }
  }
  return (
    <div className={styles.contact}>
      <span>{name}</span>
      <b>{value}</b>
      <button type="button" aria-label={`复制${name}`} onClick={() => void copy()}>
        <AssetPicture name="assets/images/ic_copy.png" size={18} />
      </button>
    </div>
  );
}

/**
 * The TMDB sentence is a string in braces so that its line break survives; plain JSX text would
 * fold it into a space.
 */
const Footer = () => (
  <footer className={styles.footer}>
    <div>
      <AssetPicture name="assets/images/tmdb.png" size={28} />
      <p>{'This product uses the TMDB API but is \n not endorsed or certified by TMDB.'}</p>
    </div>
    <p>
      <button type="button" onClick={launchPrivacyPolicy}>
        《Quorin维莫拉隐私政策》
      </button>
      和
      <button type="button" onClick={launchUserAgreement}>
        《Quorin维莫拉用户协议》
      </button>
    </p>
  </footer>
);

export const AboutUsPage = definePage(AboutUsRoute, { createState, view: AboutUsView });
