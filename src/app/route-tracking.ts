import { GlobalRouteState } from './global-route-state';
import type { NavigationListener } from './navigator';
import type { Route } from './route';

/** Runs after the current frame, also while the page is hidden and draws no frames. */
function afterFrame(run: () => void): void {
  if (typeof document === 'undefined' || document.hidden) setTimeout(run);
  else requestAnimationFrame(() => setTimeout(run));
}

/** Publishes the name of the route on top once the frame of the navigation is over. */
export class GlobalRouteObserver implements NavigationListener {
  constructor(private readonly schedule = afterFrame) {}

  didPush(route: Route): void {
    this.#update(route);
  }

  didPop(_route: Route, uncovered: Route | null): void {
    this.#update(uncovered);
  }

  #update(route: Route | null): void {
    this.schedule(() => GlobalRouteState.setRouteName(route?.name ?? null));
  }
}

export const globalRouteObserver = new GlobalRouteObserver();
