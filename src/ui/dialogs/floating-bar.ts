import { makeObservable, observableRef } from 'mobx';

/** What floats over all pages and their dialogs, while there is such a thing: the rest keeps clear of it. */
class FloatingBar {
  element: HTMLElement | null = null;

  constructor() {
    makeObservable(this, { element: observableRef });
  }

  /** For the effect of the view that draws it. */
  readonly show = (element: HTMLElement): (() => void) => {
    this.element = element;
    return () => {
      this.element = null;
    };
  };
}

export const floatingBar = new FloatingBar();
