import { errorText, maskSecrets } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { host } from '../../host/current';
import { showAlertDialog } from '../dialogs/alert-dialog';
import { OutsidePage } from './outside-page';

/** Begins links that belong in a browser instead of the app. */
const LAUNCHER = 'launcher://';

export class WebPageState {
  /** Null when there is nothing that a browser could load: some banners have no address. */
  readonly page: OutsidePage | null;

  constructor(
    url: string,
    readonly title: string,
    scope: Scope,
  ) {
    const isAddress = /^https?:\/\//i.test(url) && URL.canParse(url);
    this.page = isAddress
      ? new OutsidePage({ url, zoom: true, allow: (address) => this.#mayLoad(address) }, scope)
      : null;
  }

  #mayLoad(address: string): boolean {
    console.info(` onNavigationRequest to ${maskSecrets(address)}`);
    if (!address.startsWith(LAUNCHER)) return true;
    void this.#openExternalBrowser(`https://${address.slice(LAUNCHER.length)}`);
    return false;
  }

  async #openExternalBrowser(address: string): Promise<void> {
    try {
      if (!(await host().app.openOutside(address))) throw new Error('Nothing opens this address');
    } catch (error) {
      console.error(`打开外部浏览器失败: ${errorText(error)}`);
      showAlertDialog('错误', '打开链接失败');
    }
  }
}
