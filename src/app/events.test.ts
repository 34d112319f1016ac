/*
 * Checks which listeners AppEventBus picks when an event is fired and which it still calls in the
 * later microtask, judged by the order of the strings in `heard`.
 */
import { expect, test } from 'vitest';
import {
  AppEventBus,
  MainScreenTabSwitchEvent,
  ScraperMediaDeletedEvent,
  ScraperMediaUpdatedEvent,
} from './events';

test('events arrive later, in order, at the listeners of that moment and type', async () => {
  const bus = new AppEventBus();
  const heard: string[] = [];
  bus.on(ScraperMediaUpdatedEvent, () => heard.push('first'));
  const stop = bus.on(ScraperMediaUpdatedEvent, () => heard.push('stopped'));
  bus.on(ScraperMediaUpdatedEvent, () => heard.push('second'));
  bus.on(ScraperMediaDeletedEvent, () => heard.push('deleted'));
  bus.on(MainScreenTabSwitchEvent, (event) => heard.push(`tab ${event.tabIndex}`));
  bus.fire(new ScraperMediaUpdatedEvent());
  bus.fire(new MainScreenTabSwitchEvent(3));
  // The listener was already picked by fire; only its cleared active flag, read at delivery, keeps
  // it silent.
  stop();
  bus.on(ScraperMediaUpdatedEvent, () => heard.push('too late'));
  expect(heard).toEqual([]);
  await Promise.resolve();
  expect(heard).toEqual(['first', 'second', 'tab 3']);
});
