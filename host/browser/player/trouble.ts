import { element } from '../element';

/** The player tries by itself; the user may try; or it would be in vain. */
export type WhatNext = 'waits' | 'offers' | 'ends';

/** Why nothing plays, over the picture at which the film stands. */
export class Trouble {
  readonly #text = element('p', {});
  readonly #retry = element('button', {}, '重试');
  readonly element = element('div', {}, this.#text, this.#retry);

  constructor(retry: () => void) {
    this.element.className = 'trouble';
    this.#text.setAttribute('role', 'status');
    this.#retry.type = 'button';
    this.#retry.onclick = retry;
  }

  show(text: string, next: WhatNext): void {
    this.#text.textContent = text;
    this.element.dataset.next = next;
  }
}
