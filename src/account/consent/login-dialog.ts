/*
 * Builds the addresses of the policy texts and opens two of them as titled pages. The popup type
 * has no launcher here: the consent dialog loads that address itself.
 */
import { appRouter } from '../../app/navigator';
import { setting } from '../../base/settings';
import { WebRoute } from '../../routes/routes';

type PolicyType = 'velmora_private_popup' | 'velmora_private' | 'velmora_user_service';

/** Where the maker publishes the latest text of a policy. */
export function policyAddress(policyType: PolicyType): string {
  const path = `/privacypolicy/api/getLastPolicy?policyType=${policyType}`;
  return new URL(path, setting('policyAddress')).href;
}

export function launchUserAgreement(): void {
  void appRouter.push(WebRoute({ title: '用户协议', url: policyAddress('velmora_user_service') }));
}

export function launchPrivacyPolicy(): void {
  void appRouter.push(WebRoute({ title: '隐私条款', url: policyAddress('velmora_private') }));
}
