import { appRouter } from '../../app/navigator';
import type { Route } from '../../app/route';
import { dialogHost } from '../../ui/dialogs/dialog-host';

/**
 * Leads to a drive's sign-in page when its login cannot be renewed any more. While that page is
 * open, nothing more is said or asked, whoever else meets the ended login.
 */
export class SignInAgain {
  constructor(
    private readonly login: () => Route,
    /** The page that browses the drive: without a login it has nothing to show, and is replaced. */
    private readonly browserName: string,
  ) {}

  get isOpen(): boolean {
    const { name } = this.login();
    return appRouter.entries.some(({ route }) => route.name === name);
  }

  /** `text` tells the user why. */
  ask(text: string): void {
    if (this.isOpen) return;
    dialogHost.showToast(text, 'warning');
    if (appRouter.top?.route.name === this.browserName) void appRouter.popAndPush(this.login());
    else void appRouter.push(this.login());
  }
}
