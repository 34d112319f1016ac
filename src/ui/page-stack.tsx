import { observer } from 'mobx-react-lite';
import { type AnimationEvent, createElement, type MouseEvent, useEffect, useRef } from 'react';
import { appRouter, type StackEntry } from '../app/navigator';
import { DialogLayers } from './dialogs/dialog-layers';
import { dragDown } from './drag-down';
import { Guarded } from './guarded';
import { Notice } from './notice';
import styles from './page-stack.module.css';
import type { DrawnEntry, PageStackState } from './page-stack-state';
import { Place } from './place';
import { isSecondTap } from './second-tap';
import { forgetCursor } from './text-cursor';

/** Longest movement of a page: after it the page rests, even when the browser tells no end. */
const MOVEMENT = 400;

/** Two taps of a finger that taps twice are no farther apart, in milliseconds. */
const TWICE = 500;

/** All pages of the stack, each with the dialogs that were opened over it. */
export const PageStack = observer(({ state }: { state: PageStackState }) => {
  const { drawn } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page may have gone with its text field
  useEffect(forgetCursor, [drawn]);
  useEffect(() => {
    document.addEventListener('focusout', forgetCursor);
    return () => document.removeEventListener('focusout', forgetCursor);
  }, []);
  return drawn.map((one, index) => (
    <Entry key={one.entry.id} drawn={one} covered={state.isCovered(index)} state={state} />
  ));
});

interface EntryProps {
  drawn: DrawnEntry;
  covered: boolean;
  state: PageStackState;
}

const Entry = observer(({ drawn: { entry, phase }, covered, state }: EntryProps) => {
  useEffect(() => {
    if (phase === 'resting') return;
    const timer = setTimeout(() => state.settled(entry), MOVEMENT);
    return () => clearTimeout(timer);
  }, [phase, entry, state]);
  // A page moves as a whole; of a sheet only what slides up does.
  const settle = ({ target, currentTarget }: AnimationEvent) => {
    const isSheet = target instanceof Element && target.classList.contains(styles.sheet!);
    if (target === currentTarget || isSheet) state.settled(entry);
  };
  // It would open another page, or close the one below that slides out. All other taps count at once.
  const ignoreSecondTap = (event: MouseEvent) => {
    const isSecond = isSecondTap(event, TWICE);
    // While a page is on its way in, the one below is still under the finger.
    const isBelow = appRouter.top !== entry;
    if (!isBelow && !(isSecond && state.isMoving)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  const names = [
    styles.entry,
    entry.presentation === 'page' && styles.page,
    phase !== 'resting' && styles[phase],
    covered && styles.covered,
  ];
  return (
    <section
      className={names.filter(Boolean).join(' ')}
      data-route={entry.route.name ?? ''}
      inert={covered || phase === 'leaving'}
      onAnimationEnd={settle}
      onClickCapture={ignoreSecondTap}
    >
      <Place value={{ pageId: entry.id, layerId: 0 }}>
        {entry.presentation === 'page' ? <PageContent entry={entry} /> : <Sheet entry={entry} />}
      </Place>
      <DialogLayers pageId={entry.id} />
    </section>
  );
});

function Sheet({ entry }: { entry: StackEntry }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const close = () => {
      appRouter.back();
      return appRouter.top !== entry;
    };
    return dragDown(box.current!, close);
  }, [entry]);
  return (
    <>
      <div className={styles.mask} onClick={() => appRouter.back()} />
      <div ref={box} className={styles.sheet}>
        <PageContent entry={entry} />
      </div>
    </>
  );
}

const PageContent = observer(({ entry }: { entry: StackEntry }) => {
  if (entry.failure) return <Failure />;
  if (!entry.page) return null;
  return (
    <Guarded fallback={<Failure />}>
      {createElement(entry.page.view, { state: entry.state })}
    </Guarded>
  );
});

const Failure = () => (
  <Notice
    title="页面打开失败"
    text="请返回后重试"
    action={{ label: '返回', run: () => void appRouter.back() }}
  />
);
