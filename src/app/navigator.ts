import { makeObservable, observableRef, runInAction } from 'mobx';
import { inBackground } from '../base/in-background';
import { Scope } from '../base/scope';
import type { AnyPage, PageContext } from './page';
import type { Route } from './route';

/** How an entry lies on the screen: a whole page, or something over the page below. */
type Presentation = 'page' | 'sheet';

/** One route on the stack, with its page and the page's living state. */
export class StackEntry {
  /** Null until the page's code has arrived. */
  page: AnyPage | null = null;
  state: unknown = null;
  /** Brings what the page begins with. */
  ready: Promise<unknown> | null = null;
  /** A page whose code or state could not be made. */
  failure: unknown = null;
  readonly scope = new Scope();
  readonly backHandlers: (() => boolean)[] = [];
  readonly uncoveredHandlers: (() => void)[] = [];
  answer: (result: unknown) => void = () => {};

  constructor(
    readonly id: number,
    readonly route: Route,
    readonly presentation: Presentation,
  ) {
    makeObservable(this, { page: observableRef, failure: observableRef });
  }
}

export interface NavigationListener {
  didPush(route: Route): void;
  /** `uncovered` is what lies on top now. */
  didPop(route: Route, uncovered: Route | null): void;
}

type PageSource = AnyPage | Promise<AnyPage>;

/**
 * The app's stack of live pages. Pages below the top keep their state and their place; a page's
 * state ends when its route leaves the stack, whatever the view does.
 */
export class AppRouter {
  /** From the bottom to the top. */
  entries: readonly StackEntry[] = [];
  /** Set by the start: which page a route opens. */
  findPage: (route: Route) => PageSource = () => {
    throw new Error('The route table is not filled yet');
  };
  readonly #listeners: NavigationListener[] = [];
  #lastId = 0;

  constructor() {
    makeObservable(this, { entries: observableRef });
  }

  get top(): StackEntry | null {
    return this.entries.at(-1) ?? null;
  }

  /** The page in sight: sheets leave most of it so. */
  get topPage(): StackEntry | null {
    return this.entries.findLast((entry) => entry.presentation === 'page') ?? null;
  }

  observe(listener: NavigationListener): void {
    this.#listeners.push(listener);
  }

  /** Opens a page on top; the promise brings what the page is closed with. */
  push<Args, Result>(route: Route<Args, Result>): Promise<Result | undefined> {
    return this.#open(route, this.findPage(route), 'page', this.entries);
  }

  /** Opens a sheet: a route without a name, over the page below. */
  pushSheet<Result>(page: AnyPage, args: unknown): Promise<Result | undefined> {
    return this.#open({ name: null, args }, page, 'sheet', this.entries);
  }

  /** Puts a page in the place of the top one. */
  popAndPush<Args, Result>(route: Route<Args, Result>): Promise<Result | undefined> {
    return this.#open(route, this.findPage(route), 'page', this.entries.slice(0, -1));
  }

  /** Opens a page and closes what lies between it and the topmost page of that name. */
  pushAndPopUntil<Args, Result>(
    route: Route<Args, Result>,
    name = 'MainRoute',
  ): Promise<Result | undefined> {
    const kept = this.entries.findLastIndex((entry) => entry.route.name === name);
    return this.#open(route, this.findPage(route), 'page', this.entries.slice(0, kept + 1));
  }

  /** Makes one page the whole stack. */
  replaceAll<Args, Result>(route: Route<Args, Result>): Promise<Result | undefined> {
    return this.#open(route, this.findPage(route), 'page', []);
  }

  /** Closes the top page and answers its opener. */
  pop(result?: unknown): void {
    if (this.top) this.#close(this.top, result);
  }

  /** Closes everything above the topmost page of that name. */
  popUntil(name: string): void {
    while (this.top && this.top.route.name !== name && this.entries.length > 1) this.pop();
  }

  /** The back key. False when the last page would close: then the app is left. */
  back(): boolean {
    const { top } = this;
    if (!top) return false;
    if (top.backHandlers.findLast((handle) => handle())) return true;
    if (this.entries.length === 1) return false;
    this.pop();
    return true;
  }

  #open<Result>(
    route: Route,
    source: PageSource,
    presentation: Presentation,
    below: readonly StackEntry[],
  ): Promise<Result | undefined> {
    const entry = new StackEntry(++this.#lastId, route, presentation);
    const result = new Promise<unknown>((resolve) => {
      entry.answer = resolve;
    });
    this.#replaceStack([...below, entry]);
    if (source instanceof Promise) {
      source.then(
        (page) => this.#fill(entry, page),
        (failure) => runInAction(() => (entry.failure = failure)),
      );
    } else this.#fill(entry, source);
    for (const listener of this.#listeners) listener.didPush(route);
    return result as Promise<Result | undefined>;
  }

  #fill(entry: StackEntry, page: AnyPage): void {
    if (entry.scope.closed) return;
    try {
      entry.state = page.createState(this.#contextOf(entry));
      runInAction(() => (entry.page = page));
    } catch (failure) {
      console.error(failure);
      runInAction(() => (entry.failure = failure));
    }
  }

  #contextOf(entry: StackEntry): PageContext {
    return {
      args: entry.route.args,
      scope: entry.scope,
      close: (result) => this.#close(entry, result),
      drawWhen: (ready) => {
        entry.ready = ready;
        inBackground(ready);
      },
      onBack: (handle) => entry.backHandlers.push(handle),
      onUncovered: (run) => entry.uncoveredHandlers.push(run),
    };
  }

  #close(entry: StackEntry, result: unknown): void {
    const index = this.entries.indexOf(entry);
    if (index < 0) return;
    this.#replaceStack(this.entries.slice(0, index), { entry, result });
    const uncovered = this.top;
    for (const listener of this.#listeners) {
      listener.didPop(entry.route, uncovered?.route ?? null);
    }
    for (const run of uncovered?.uncoveredHandlers ?? []) run();
  }

  #replaceStack(entries: readonly StackEntry[], closed?: { entry: StackEntry; result: unknown }) {
    const gone = this.entries.filter((entry) => !entries.includes(entry)).reverse();
    runInAction(() => (this.entries = entries));
    for (const entry of gone) {
      entry.scope.close();
      entry.answer(entry === closed?.entry ? closed.result : undefined);
    }
  }
}

export const appRouter = new AppRouter();
