import { makeObservable, observableRef } from 'mobx';

/** What the user has ticked in a long list. */
export class Marked<Item> {
  /** A new set for each change: a thousand observable marks would make "全选" wait. */
  items: ReadonlySet<Item> = new Set();

  constructor() {
    makeObservable(this, { items: observableRef });
  }

  toggle(item: Item): void {
    const items = new Set(this.items);
    if (!items.delete(item)) items.add(item);
    this.items = items;
  }

  /** Ticks these and no others. */
  set(items: Iterable<Item>): void {
    this.items = new Set(items);
  }
}
