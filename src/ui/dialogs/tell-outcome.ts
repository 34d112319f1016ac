import { type BaseResponseInfo, isSuccess, Refusal } from '../../backend/envelope';
import { errorText } from '../../base/mask-secrets';
import { behindBox } from './behind-box';
import { dialogHost } from './dialog-host';

interface OutcomeTexts {
  /** Nothing is said where the page shows it by itself. */
  done?: string;
  /** When it failed and nobody says why; else it stands before the reason. */
  failed: string;
}

/**
 * Has a server change something for the user, and tells him how it went. Answers whether it did. A
 * change that answers nothing fails by itself when the server refuses.
 */
export async function tellOutcome(
  // biome-ignore lint/suspicious/noConfusingVoidType: nobody looks at what such a change answers
  change: () => Promise<{ data: BaseResponseInfo } | void>,
  { done, failed }: OutcomeTexts,
  { withOverlay = true } = {},
): Promise<boolean> {
  let failure: string | null;
  try {
    // A change that cannot be asked for at all fails like any other.
    const work = async () => change();
    const answer = await (withOverlay ? behindBox(null, work) : work());
    failure = !answer || isSuccess(answer.data) ? null : answer.data.msg || failed;
  } catch (error) {
    failure = error instanceof Refusal ? error.message : `${failed}: ${errorText(error)}`;
  }
  if (failure !== null) dialogHost.showToast(failure, 'warning');
  else if (done) dialogHost.showToast(done);
  return failure === null;
}
