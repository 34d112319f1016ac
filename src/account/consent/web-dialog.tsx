/*
 * Shows the consent page in a card with two buttons. showLoginDialog makes a scope, a state and
 * the view for one showing; events of the web page change the state's flags, and these switch
 * between spinner, error and page. The buttons run the caller's callbacks directly. Nothing here
 * dismisses the card, so the callbacks have to.
 */
import { observer } from 'mobx-react-lite';
import ErrorIcon from '~icons/ic/round-error-outline';
import { Scope } from '../../base/scope';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { Gaps } from '../../ui/gaps';
import { GradientButton } from '../../ui/gradient-button';
import { Spinner } from '../../ui/spinner';
import { WebViewArea } from '../../ui/web-view/web-view-area';
import { policyAddress } from './login-dialog';
import styles from './web-dialog.module.css';
import { WebDialogState } from './web-dialog-state';

interface WebDialogProps {
  state: WebDialogState;
  onDisagree: () => void;
  onAgree: () => void;
}

const WebDialog = observer(({ state, onDisagree, onAgree }: WebDialogProps) => {
  // Spinner and error take the same place, and this keeps them apart. The web view stays mounted
  // under both and is merely hidden for the error, so Retry reloads the same page object.
  const showsError = state.hasError && !state.isLoading;
  return (
    <div className={styles.card}>
      <h2 className={styles.title}>用户协议和隐私保护</h2>
      <div className={styles.content}>
        <WebViewArea page={state.page} className={styles.web} hidden={showsError} />
        {state.isLoading && (
          <div className={styles.middle}>
            <Spinner />
          </div>
        )}
        {showsError && (
          <div className={styles.middle}>
            <ErrorIcon className={styles.error} />
            <span>Failed to load content</span>
            <GradientButton onClick={() => void state.page.reload()}>Retry</GradientButton>
          </div>
        )}
      </div>
      {Gaps.line}
      <div className={styles.buttons}>
        <button type="button" onClick={onDisagree}>
          不同意
        </button>
        <button type="button" className={styles.agree} onClick={onAgree}>
          同意
        </button>
      </div>
    </div>
  );
});

/**
 * Asks for consent to the policies. Neither a tap outside nor the back key closes the card: the
 * actions do.
 */
export function showLoginDialog(onDisagree: () => void, onAgree: () => void): void {
  // The scope lives as long as the card. Without the close in onClosed, whatever the page has tied
  // to it would outlast the dialog.
  const scope = new Scope();
  const state = new WebDialogState(policyAddress('velmora_private_popup'), scope);
  dialogHost.show({
    view: <WebDialog {...{ state, onDisagree, onAgree }} />,
    closeOnMask: false,
    closeOnBack: false,
    onClosed: () => scope.close(),
  });
}
