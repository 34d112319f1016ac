import styles from './notice.module.css';

interface NoticeProps {
  title: string;
  text: string;
  action?: NoticeAction;
  /** What only few will want. */
  otherAction?: NoticeAction;
}
interface NoticeAction {
  label: string;
  run: () => void;
}

/** All that a page has to say when it has nothing to show. */
export const Notice = ({ title, text, action, otherAction }: NoticeProps) => (
  <div className={styles.notice}>
    <h1>{title}</h1>
    <p>{text}</p>
    {action && (
      <button type="button" className={styles.action} onClick={action.run}>
        {action.label}
      </button>
    )}
    {otherAction && (
      <button type="button" className={styles.other} onClick={otherAction.run}>
        {otherAction.label}
      </button>
    )}
  </div>
);

/** Stands where something is not built yet. */
export const Unfinished = ({ title }: { title: string }) => (
  <Notice title={title} text="尚未完成" />
);
