import { useSyncExternalStore } from 'react';

let size: { readonly width: number; readonly height: number } | null = null;

/**
 * Read once and after each change: a browser that is asked in the middle of a drawing lays out the
 * page to answer. The listener stays, and so comes before those of the views, which ask at once.
 */
export function windowSize() {
  if (!size) {
    size = { width: window.innerWidth, height: window.innerHeight };
    window.addEventListener('resize', forget);
  }
  return size;
}

const forget = () => {
  size = null;
};

/** Draws the caller again when the phone is turned. */
export const useWindowSize = () => useSyncExternalStore(onResize, windowSize);

function onResize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}
