import type { ComponentType } from 'react';
import type { Scope } from '../base/scope';
import type { Route } from './route';

/** What a page's state gets from the navigator. */
export interface PageContext<Args = unknown, Result = unknown> {
  readonly args: Args;
  /** Closed when the page has left the stack. */
  readonly scope: Scope;
  /** Closes this page (and whatever lies above it) and answers its opener. */
  close(result?: Result): void;
  /**
   * Asked before the back key closes the page. True: the page has dealt with it and stays. The
   * latest one is asked first.
   */
  onBack(handle: () => boolean): void;
  /**
   * Work that brings what the page begins with, such as an answer of the database. The page is drawn
   * when it has ended, complete; what takes long is not waited for.
   */
  drawWhen(ready: Promise<unknown>): void;
  /** Runs when the page lies on top again after another one has closed. */
  onUncovered(run: () => void): void;
}

/**
 * A page: how its state is made, and a thin view over it. The navigator makes the state when the
 * route is pushed and closes its scope when the route leaves the stack.
 */
export interface Page<Args = never, Result = unknown, State = unknown> {
  readonly createState: (context: PageContext<Args, Result>) => State;
  view: ComponentType<{ state: State }>;
  /** Dark behind the status bar, whose signs must then be light. Asked again when the state changes. */
  isDarkAtTop?(state: State): boolean;
  /** Its controls lie where toasts usually are, which are then shown at the page's top. */
  hasControlsBelow?: boolean;
}

/** Ties the types of a page to those of its route: `definePage(MediaDetailRoute, {…})`. */
export function definePage<Args, Result, State>(
  _route: (...given: never[]) => Route<Args, Result>,
  page: Page<Args, Result, State>,
): Page<Args, Result, State> {
  return page;
}

// biome-ignore lint/suspicious/noExplicitAny: the table holds pages with arguments of every type
export type AnyPage = Page<any, any, any>;
