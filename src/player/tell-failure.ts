import { maskSecrets } from '../base/mask-secrets';
import { SourceError } from '../sources/source-driver';
import { dialogHost } from '../ui/dialogs/dialog-host';

/** The user hears why a source has not given what he wanted to see; the player gets "". */
export async function tellFailure<T>(find: () => Promise<T>): Promise<T | ''> {
  try {
    return await find();
  } catch (error) {
    if (!(error instanceof SourceError)) throw error;
    dialogHost.showToast(maskSecrets(error.message), 'warning');
    return '';
  }
}
