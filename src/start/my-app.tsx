import { observer } from 'mobx-react-lite';
import { appRouter } from '../app/navigator';
import { Scope } from '../base/scope';
import { floatingBar } from '../ui/dialogs/floating-bar';
import { SimpleToasts, Toasts } from '../ui/dialogs/toasts';
import { PageStack } from '../ui/page-stack';
import { PageStackState } from '../ui/page-stack-state';
import styles from './my-app.module.css';
import { OverlayLayer } from './overlay-layer';

const stack = new PageStackState(appRouter, new Scope());

/** The root view, from the bottom up: pages with their dialogs, toasts, mini player, plain toasts. */
export const MyApp = observer(() => (
  <main className={styles.app} data-player={floatingBar.needsRoom || undefined}>
    <PageStack state={stack} />
    <Toasts />
    <OverlayLayer />
    <SimpleToasts />
  </main>
));
