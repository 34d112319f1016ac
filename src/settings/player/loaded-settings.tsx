import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { Spinner } from '../../ui/spinner';
import styles from './loaded-settings.module.css';

interface LoadedProps {
  state: { readonly isLoading: boolean };
  children: ReactNode;
}

/** Rows show nothing before the host has answered: a switch that jumps looks like a mistake. */
export const LoadedSettings = observer(({ state, children }: LoadedProps) =>
  state.isLoading ? (
    <div className={styles.loading}>
      <Spinner />
    </div>
  ) : (
    children
  ),
);
