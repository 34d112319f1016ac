import { observer } from 'mobx-react-lite';
import { Fragment, useLayoutEffect, useRef } from 'react';
import ChevronRight from '~icons/ic/round-chevron-right';
import type { FileExplorerState } from './file-explorer-state';
import styles from './path-bar.module.css';

/** The folders from the first one down to the one on the screen; a tap goes back to one of them. */
export const PathBar = observer(({ state }: { state: FileExplorerState }) => {
  const strip = useRef<HTMLElement>(null);
  const { path } = state.cubit;
  // Deep paths are longer than the screen: the end is what matters.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new path
  useLayoutEffect(() => {
    strip.current?.scrollTo({ left: strip.current.scrollWidth });
  }, [path]);
  return (
    <nav ref={strip} className={styles.strip}>
      <button type="button" className={styles.step} onClick={() => state.jumpTo(0)}>
        /
      </button>
      {path.map((step, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a path changes at its end alone
        <Fragment key={index}>
          <ChevronRight className={styles.chevron} />
          <button
            type="button"
            className={styles.step}
            aria-current={index === path.length - 1 ? 'location' : undefined}
            onClick={() => state.jumpTo(index + 1)}
          >
            {step.name}
          </button>
        </Fragment>
      ))}
    </nav>
  );
});
