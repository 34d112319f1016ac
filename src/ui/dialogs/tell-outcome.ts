import { type BaseResponseInfo, isSuccess } from '../../backend/envelope';
import { errorText } from '../../base/mask-secrets';
import { behindBox } from './behind-box';
import { dialogHost } from './dialog-host';

interface OutcomeTexts {
  /** Nothing is said where the page shows it by itself. */
  done?: string;
  /** When the server refuses and does not say why. */
  refused: string;
  /** Stands before the reason of any other failure. */
  failed: string;
}

/** Has a server change something for the user, and tells him how it went. Answers whether it did. */
export async function tellOutcome(
  change: () => Promise<{ data: BaseResponseInfo }>,
  texts: OutcomeTexts,
  { withOverlay = true } = {},
): Promise<boolean> {
  let failure: string | null;
  try {
    const { data: answer } = await (withOverlay ? behindBox(null, change) : change());
    failure = isSuccess(answer) ? null : answer.msg || texts.refused;
  } catch (error) {
    failure = `${texts.failed}: ${errorText(error)}`;
  }
  if (failure !== null) dialogHost.showToast(failure, 'warning');
  else if (texts.done) dialogHost.showToast(texts.done);
  return failure === null;
}
