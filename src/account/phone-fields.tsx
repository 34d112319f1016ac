/*
 * Draws the two inputs that the login page and the WeChat binding page share, with the caller's
 * button beside the code. What is typed goes unchanged into the caller's state, so trimming and
 * checking are left to that state.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import styles from './phone-fields.module.css';

interface PhoneFieldsProps {
  /**
   * Must be observable: the inputs show what stands here, so typing into plain fields would cause
   * no redraw.
   */
  state: { phone: string; code: string };
  /** The look of each field. */
  className?: string;
  /** The button that asks for a code. */
  children: ReactNode;
}

/** Phone number and SMS code. */
export const PhoneFields = observer(({ state, className, children }: PhoneFieldsProps) => (
  <>
    <div className={`${styles.field} ${className}`}>
      <input
        value={state.phone}
        placeholder="请输入手机号"
        type="tel"
        autoComplete="tel-national"
        onChange={(event) => (state.phone = event.target.value)}
      />
    </div>
    <div className={`${styles.field} ${className}`}>
      <input
        value={state.code}
        placeholder="请输入验证码"
        inputMode="numeric"
        autoComplete="one-time-code"
        onChange={(event) => (state.code = event.target.value)}
      />
      {children}
    </div>
  </>
));
