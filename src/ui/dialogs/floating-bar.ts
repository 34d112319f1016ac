import { makeObservable, observable, observableRef } from 'mobx';

/** What floats over all pages and their dialogs, while there is such a thing: the rest keeps clear of it. */
class FloatingBar {
  element: HTMLElement | null = null;
  /**
   * It shows on certain pages, which leave room for it at their end. They keep that while another page
   * lies over them, and are found again as they were left.
   */
  needsRoom = false;

  constructor() {
    makeObservable(this, { element: observableRef, needsRoom: observable });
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
