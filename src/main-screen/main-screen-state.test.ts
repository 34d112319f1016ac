/*
 * Drives MainScreenState with a fake clock and with services that read the variables below. A test
 * changes a variable, fires an event or answers for the servers, lets the pending work finish with
 * settle(), and then looks at the screen. The event bus is shared by the tests, while each opened
 * screen gets its own Scope.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  AppEventBus,
  MainScreenTabSwitchEvent,
  ScraperCompletedEvent,
  ScraperMediaUpdatedEvent,
  ScraperProgressEvent,
} from '../app/events';
import { GlobalRouteState } from '../app/global-route-state';
import { Scope } from '../base/scope';
import { MainScreenState } from './main-screen-state';

const events = new AppEventBus();
let rows: unknown[];
/**
 * Answers the newest question to the servers. It is set only when the screen asks, so a test lets
 * the screen settle before calling it.
 */
let serverAnswers: (reachable: boolean) => void;
let isAccountSyncing: boolean;
let isPageOnTop: boolean;

/**
 * The services read the variables at each call, so a change after opening still counts.
 */
function open(hasMedia = false): MainScreenState {
  const services = {
    repository: { getAllScraperMedia: async () => rows as never },
    events,
    anyServerReachable: () => new Promise<boolean>((resolve) => (serverAnswers = resolve)),
    isAccountSyncing: () => isAccountSyncing,
    isPageOnTop: () => isPageOnTop,
  };
  return new MainScreenState(services, hasMedia, new Scope());
}
/**
 * Advancing by 0 ms runs what is due and the promise callbacks, while the clock stands still.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
  rows = [];
  isAccountSyncing = false;
  isPageOnTop = true;
  // Vitest runs a returned function after the test, which brings the real timers back.
  return () => vi.useRealTimers();
});

describe('what the first tab shows', () => {
  test('rows decide at once; an empty library waits for the servers and changes once', async () => {
    const screen = open(true);
    await settle();
    expect(screen.hasMedia).toBe(true); // no flicker while the servers are asked
    serverAnswers(false);
    await settle();
    expect(screen.hasMedia).toBe(false);
    rows = [{}];
    events.fire(new ScraperMediaUpdatedEvent());
    await settle();
    expect(screen.hasMedia).toBe(true);
  });

  test('the home tab stays while the account restore has emptied the library', async () => {
    isAccountSyncing = true;
    const screen = open(true);
    await settle();
    expect(screen.hasMedia).toBe(true);
    isAccountSyncing = false;
    // Selecting the tab that is already open leads to a new check, now that the restore is over.
    screen.selectTab(0);
    await settle();
    serverAnswers(false);
    await settle();
    expect(screen.hasMedia).toBe(false);
  });

  test('a scan shows the home tab, whatever an older check answers; not if it finds nothing', async () => {
    const screen = open();
    await settle();
    events.fire(new ScraperProgressEvent({ contentType: 'music', type: 'collecting' } as never));
    await settle();
    expect(screen.hasMedia).toBe(false);
    events.fire(new ScraperProgressEvent({ contentType: 'video', type: 'collecting' } as never));
    await settle();
    // Answers the question asked on opening, before the scan began; this late "no" must not bring
    // the empty screen back.
    serverAnswers(false);
    await settle();
    expect(screen.hasMedia).toBe(true);

    // With the scan over and still no rows, the servers decide again.
    events.fire(new ScraperCompletedEvent({ contentType: 'video' } as never));
    events.fire(new ScraperProgressEvent({ contentType: 'video', type: 'completed' } as never));
    await settle();
    serverAnswers(false);
    await settle();
    expect(screen.hasMedia).toBe(false);
  });
});

test('other pages switch tabs by an event; unknown tabs are ignored', async () => {
  const screen = open();
  events.fire(new MainScreenTabSwitchEvent(3));
  // The tabs run from 0 to 4, so 5 changes neither the selection nor the global index.
  events.fire(new MainScreenTabSwitchEvent(5));
  await settle();
  expect([screen.selectedTab, GlobalRouteState.currentMainTabIndex]).toEqual([3, 3]);
});

describe('the tab bar', () => {
  test('hides after 5 s; touches within a second of its last showing do not count', async () => {
    const { navBar } = open();
    await vi.advanceTimersByTimeAsync(4000);
    // This touch starts the 5 seconds anew, so the bar is due to hide at 9000 ms. The one at 4500
    // ms comes only half a second later and is ignored; otherwise the bar would stay until 9500
    // ms. The last two steps stop at 8999 and 9000 ms.
    navBar.onUserInteraction();
    await vi.advanceTimersByTimeAsync(500);
    navBar.onUserInteraction();
    await vi.advanceTimersByTimeAsync(4499);
    expect(navBar.visible).toBe(true);
    await vi.advanceTimersByTimeAsync(1);
    expect(navBar.visible).toBe(false);
    navBar.resume();
    expect(navBar.visible).toBe(true);
    await vi.advanceTimersByTimeAsync(5000);
    // The clock now stands a day before the last showing. The negative difference must not pass
    // for "within a second", or touches would be ignored for a day.
    vi.setSystemTime(Date.now() - 86_400_000);
    navBar.onUserInteraction();
    expect(navBar.visible).toBe(true);
  });

  test('stays while another page covers it', async () => {
    isPageOnTop = false;
    const { navBar } = open();
    // The first 5 seconds end while the page is covered, and the bar stays. It hides at 10000 ms,
    // a second full wait after that, and not as soon as the page is on top again.
    await vi.advanceTimersByTimeAsync(9000);
    isPageOnTop = true;
    expect(navBar.visible).toBe(true);
    await vi.advanceTimersByTimeAsync(1000);
    expect(navBar.visible).toBe(false);
  });

  test('18 pixels are not yet a drag', () => {
    const { navBar } = open();
    const at = (clientX: number) => ({ pointerId: 1, clientX, clientY: 0 });
    navBar.press(at(0));
    // Exactly 18 pixels from the press is still a tap; the drag begins beyond that, here at 19.
    navBar.move(at(18));
    expect(navBar.dragging).toBe(false);
    navBar.move(at(19));
    expect(navBar.dragging).toBe(true);
    navBar.release();
    expect(navBar.dragging).toBe(false);
  });
});
