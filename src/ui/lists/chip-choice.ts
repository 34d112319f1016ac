/*
 * Keeps which chips of a filter are chosen, for views that observe it. `toggle` keeps "全部" and the
 * other values apart and never leaves the choice empty.
 */
import { makeAutoObservable, observableRef } from 'mobx';

export const ALL = '全部';

/** Single years, decades, and what is older. */
export const yearOptions = [ALL, '2025', '2020S', '2010S', '2000S', '1990S', '1980S', '更早'];

/** The chosen chips of one kind; "全部" stands alone. */
export class ChipChoice {
  selected: readonly string[];

  constructor(selected: readonly string[] = [ALL]) {
    this.selected = selected;
    // Only a new array is noticed, not a change inside one, so `toggle` always assigns.
    makeAutoObservable(this, { selected: observableRef });
  }

  get isAll(): boolean {
    return this.selected.length === 1 && this.selected[0] === ALL;
  }

  toggle(value: string): void {
    if (value === ALL) {
      this.selected = [ALL];
      return;
    }
    const others = this.selected.filter((one) => one !== ALL && one !== value);
    const next = this.selected.includes(value) ? others : [...others, value];
    // Tapping '2025' when it is the only one leaves nothing, which becomes "全部" again.
    this.selected = next.length > 0 ? next : [ALL];
  }
}
