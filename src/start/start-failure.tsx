import { Notice } from '../ui/notice';

/** All that can be said while the library does not open. */
export const StartFailure = ({ onRetry }: { onRetry: () => void }) => (
  <Notice
    title="无法打开本地数据库"
    text="您的数据没有被删除，请重试"
    action={{ label: '重试', run: onRetry }}
  />
);
