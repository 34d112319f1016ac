import type { AppWindow } from './host';

/** Entries of the page's history that lie before the one on show, for backs in quick succession. */
const spare = 2;

/**
 * The back key and the page's visibility. Browsers and web views turn the back key into a step back
 * in the page's history; entries laid down beforehand catch it, and the page returns to the last one.
 */
export function pageEvents(): Pick<AppWindow, 'onBack' | 'onVisibility'> {
  const listeners = new Set<() => void>();
  const onStep = ({ state }: PopStateEvent) => {
    const at = state?.backEntry;
    if (typeof at !== 'number' || at >= spare) return;
    // Going forward instead of adding an entry: browsers skip entries that no tap has led to.
    history.go(spare - at);
    for (const listener of [...listeners]) listener();
  };
  return {
    onBack(listener) {
      layEntries();
      addEventListener('popstate', onStep);
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    onVisibility(listener) {
      const tell = () => listener(document.visibilityState === 'visible');
      document.addEventListener('visibilitychange', tell);
      return () => document.removeEventListener('visibilitychange', tell);
    },
  };
}

function layEntries(): void {
  // After a reload they are still there.
  if (history.state?.backEntry === spare) return;
  history.replaceState({ backEntry: 0 }, '');
  for (let at = 1; at <= spare; at++) history.pushState({ backEntry: at }, '');
}
