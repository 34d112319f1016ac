/*
 * Drives a new AppRouter in each test and reads the outcome from its entries, the promises given
 * to openers and the page contexts. The stubbed findPage answers at once, so `contexts` is filled
 * when a push returns, under the route's name: a second page of that name replaces the first one's
 * context. GlobalRouteState is shared by the whole module and is not reset here.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { GlobalRouteState } from './global-route-state';
import { AppRouter } from './navigator';
import type { AnyPage, PageContext } from './page';
import { route } from './route';
import { GlobalRouteObserver } from './route-tracking';

const One = route<{ id: number }, string>('One');
const Two = route('Two');
const Main = route('MainRoute');

let contexts: Record<string, PageContext>;
let router: AppRouter;

beforeEach(() => {
  contexts = {};
  router = new AppRouter();
  router.findPage = (opened): AnyPage => ({
    createState: (context) => {
      contexts[opened.name!] = context;
      return opened.name;
    },
    view: () => null,
  });
});

const names = () => router.entries.map((entry) => entry.route.name);

describe('the stack', () => {
  test('a page answers its opener, and its scope ends with it', async () => {
    void router.push(Main());
    const answer = router.push(One({ id: 1 }));
    contexts.One!.close('done');
    expect(await answer).toBe('done');
    expect(contexts.One!.scope.closed).toBe(true);
    expect(contexts.MainRoute!.scope.closed).toBe(false);
    expect(names()).toEqual(['MainRoute']);
  });

  test('openers of replaced pages are answered with nothing', async () => {
    const answers = [router.push(Main()), router.push(One({ id: 1 })), router.push(Two())];
    // MainRoute is at index 0, so only that entry is kept and the new One lands at index 1.
    void router.pushAndPopUntil(One({ id: 2 }));
    expect(names()).toEqual(['MainRoute', 'One']);
    void router.popAndPush(Two());
    expect(names()).toEqual(['MainRoute', 'Two']);
    void router.replaceAll(One({ id: 3 }));
    expect(names()).toEqual(['One']);
    // This would hang if an entry left the stack without its answer being called.
    expect(await Promise.all(answers)).toEqual([undefined, undefined, undefined]);
  });

  test('closing a page that lies below closes what lies above it', () => {
    void router.push(Main());
    void router.push(One({ id: 1 }));
    void router.push(Two());
    contexts.One!.close();
    expect(names()).toEqual(['MainRoute']);
    // Two has already left together with One, so the router no longer finds its entry and returns
    // before MainRoute could be touched.
    contexts.Two!.close();
    expect(names()).toEqual(['MainRoute']);
  });

  test('a page whose code arrives after it was closed is never made', async () => {
    let arrive: (page: AnyPage) => void = () => {};
    // Taken while the stub still stands, because the next findPage gives only a pending promise.
    const page = router.findPage(Two());
    void router.push(Main());
    router.findPage = () => new Promise((resolve) => (arrive = resolve));
    void router.push(Two());
    router.pop();
    arrive(await page);
    // Lets the router's callback run: it meets the closed scope and returns before createState, so
    // no context is stored.
    await Promise.resolve();
    expect(contexts.Two).toBeUndefined();
  });
});

test('the back key asks the page first and never closes the last one', () => {
  void router.push(Main());
  void router.push(One({ id: 1 }));
  let busy = true;
  contexts.One!.onBack(() => busy);
  expect(router.back()).toBe(true);
  expect(names()).toEqual(['MainRoute', 'One']);
  busy = false;
  expect(router.back()).toBe(true);
  expect(router.back()).toBe(false);
  expect(names()).toEqual(['MainRoute']);
});

test('the name on top is published after the frame, and empty under a sheet', () => {
  const later: (() => void)[] = [];
  router.observe(new GlobalRouteObserver((run) => later.push(run)));
  // splice empties the list before the callbacks run, so whatever they schedule waits for the next
  // frame.
  const frame = () => later.splice(0).forEach((run) => run());
  void router.push(Main());
  expect(GlobalRouteState.currentRouteName).toBeNull();
  frame();
  expect(GlobalRouteState.currentRouteName).toBe('MainRoute');
  void router.pushSheet(router.findPage(Two()) as AnyPage, null);
  frame();
  expect(GlobalRouteState.currentRouteName).toBeNull();
  router.pop();
  // The sheet is gone by now, so Two takes the place of MainRoute; both steps fall within one
  // frame, and the name read afterwards is the final one.
  void router.popAndPush(Two());
  frame();
  expect(GlobalRouteState.currentRouteName).toBe('Two');
});
