import { showLoadingDialog } from './loading-dialog';
import { showLoadingOverlay } from './loading-overlay';

/**
 * Does something while a box covers the page, which goes with the end of the work, however it ends.
 * Without a text the box only turns.
 */
export async function behindBox<T>(text: string | null, work: () => Promise<T>): Promise<T> {
  const close = text === null ? showLoadingOverlay() : showLoadingDialog(text);
  try {
    return await work();
  } finally {
    close();
  }
}
