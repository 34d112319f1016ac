/*
 * Lets the user reorder and switch the rows of a list, then closes the page with a result made
 * from them. The state is one array: moving or toggling replaces it, and the observer page draws
 * the new one. The header's way back and the context's back handler both end in the same leave
 * method.
 */
import { makeObservable, observableRef } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { PageContext } from '../../app/page';
import { Page } from '../page';
import { moved, type OrderItem, OrderList } from './order-list';
import styles from './order-page.module.css';

/** A list that is put in order. However the page is left, it closes with the list as it is then. */
export class Ordering<Item extends OrderItem, Result> {
  constructor(
    public items: readonly Item[],
    private readonly resultOf: (items: readonly Item[]) => Result,
    private readonly context: Pick<PageContext<unknown, Result>, 'close' | 'onBack'>,
  ) {
    // Only the reference is observed, so a change inside the array would draw nothing.
    makeObservable(this, { items: observableRef });
    context.onBack(() => {
      this.leave();
      return true;
    });
  }

  readonly leave = (): void => this.context.close(this.resultOf(this.items));

  readonly move = (from: number, to: number): void => {
    // The target counts in the list without the moved item: a, b, c from 0 to 2 gives b, c, a.
    this.items = moved(this.items, from, to);
  };

  readonly toggle = (index: number): void => {
    const item = this.items[index]!;
    this.items = this.items.with(index, { ...item, isOn: !item.isOn });
  };
}

interface OrderPageProps {
  title: string;
  hint: string;
  ordering: Pick<Ordering<OrderItem, unknown>, 'items' | 'leave' | 'move' | 'toggle'>;
}

export const OrderPage = observer(({ title, hint, ordering }: OrderPageProps) => (
  <Page title={title} onBack={ordering.leave}>
    <div className={styles.body}>
      <p>{hint}</p>
      <OrderList items={ordering.items} onMove={ordering.move} onToggle={ordering.toggle} />
    </div>
  </Page>
));
