import { makeObservable, observable } from 'mobx';
import type { Scope } from '../../base/scope';
import type { WebViewEvent } from '../../host/host';
import { OutsidePage } from '../../ui/web-view/outside-page';
import { launchPrivacyPolicy, launchUserAgreement } from './login-dialog';
import { applyStableWebTextScale } from './stable-text-scale';

/** The consent page inside its card. Links to the two policies open them as pages of their own. */
export class WebDialogState {
  isLoading = true;
  hasError = false;
  readonly page: OutsidePage;

  constructor(
    private readonly url: string,
    scope: Scope,
  ) {
    makeObservable(this, { isLoading: observable, hasError: observable });
    this.page = new OutsidePage(
      {
        url,
        textZoom: 100,
        transparent: true,
        allow: (address) => this.#mayLoad(address),
        onEvent: (event) => this.#follow(event),
      },
      scope,
    );
  }

  #mayLoad(address: string): boolean {
    if (address === this.url) return true;
    const policyType = URL.canParse(address) && new URL(address).searchParams.get('policyType');
    if (policyType === 'velmora_private') launchPrivacyPolicy();
    else if (policyType === 'velmora_user_service') launchUserAgreement();
    else return true;
    return false;
  }

  #follow({ type }: WebViewEvent): void {
    // Text of another size is no reason to keep anybody waiting.
    if (type === 'finished') this.page.run(applyStableWebTextScale).catch(() => {});
    this.isLoading = type === 'started';
    if (type !== 'finished') this.hasError = type === 'error';
  }
}
