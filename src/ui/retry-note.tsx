import ErrorIcon from '~icons/ic/round-error-outline';
import { EmptyNote } from './empty-note';
import { GradientButton } from './gradient-button';

/** Says in the middle of a page why there is nothing to see, and tries again. */
export const RetryNote = ({ text, onRetry }: { text: string; onRetry: () => void }) => (
  <EmptyNote icon={<ErrorIcon />}>
    <p style={{ marginBottom: 18 }}>{text}</p>
    <GradientButton onClick={onRetry} padding="10px 32px">
      重试
    </GradientButton>
  </EmptyNote>
);
