import { createContext, useContext } from 'react';
import { appRouter } from '../app/navigator';
import { dialogHost } from './dialogs/dialog-host';

/** Where a view lies: on which page of the stack, and in which dialog over it, if in one. */
export const Place = createContext({ pageId: 0, layerId: 0 });

/**
 * False while another page or a dialog lies over the view. For observers: what the host draws over
 * the app (web views) must make room then.
 */
export function useIsOnTop(): boolean {
  const { pageId, layerId } = useContext(Place);
  const topLayer = dialogHost.layers.findLast((layer) => layer.pageId === pageId);
  return appRouter.top?.id === pageId && (topLayer?.id ?? 0) === layerId;
}
