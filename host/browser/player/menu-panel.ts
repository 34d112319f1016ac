import type { PanelText } from '../../player/menus';
import { element } from '../element';
import { icon } from './icons';

interface PanelEvents {
  /** Both answer what follows; null closes the menu. */
  choose(index: number): Promise<PanelText | null>;
  back(): Promise<PanelText | null>;
}

/** A small menu that slides over the film. A tap beside it closes it. */
export class MenuPanel {
  readonly element = element('div', {});
  readonly #sheet = element('section', {});
  #isQuestion = false;

  constructor(private readonly events: PanelEvents) {
    this.element.className = 'menu';
    this.element.append(this.#sheet);
    this.element.addEventListener('click', (event) => {
      event.stopPropagation();
      if (event.target === this.element && !this.#isQuestion) this.close();
    });
  }

  /** For the back key: whether there was a menu to close. A question is no menu. */
  closeIfOpen(): boolean {
    if (this.#isQuestion || !this.element.classList.contains('open')) return false;
    this.close();
    return true;
  }

  /** A question stays until it is answered. */
  show(panel: PanelText, { isQuestion = false } = {}): void {
    this.#isQuestion = isQuestion;
    const { title, note, hasBack, choices } = panel;
    const heading = element('header', {}, element('h2', {}, title));
    if (hasBack) heading.prepend(this.#button('back', '返回', () => this.events.back()));
    const list = element('ul', {}, ...choices.map((choice, index) => this.#row(choice, index)));
    this.#sheet.setAttribute('role', 'menu');
    this.#sheet.setAttribute('aria-label', title);
    this.#sheet.replaceChildren(heading, ...(note ? [element('p', {}, note)] : []), list);
    this.element.classList.remove('busy');
    this.element.classList.add('open');
    // Only the list moves; the browser's own way would push the whole player up.
    const chosen = list.querySelector<HTMLElement>('.chosen');
    if (chosen) list.scrollTop = chosen.offsetTop - list.offsetTop - list.clientHeight / 2;
  }

  /** Opens what comes later, and says so meanwhile. */
  async follow(next: Promise<PanelText | null>): Promise<void> {
    this.element.classList.add('busy');
    const panel = await next.catch(() => null);
    if (panel) this.show(panel);
    else this.close();
  }

  close(): void {
    this.element.classList.remove('open', 'busy');
  }

  #row({ label, note, isChosen, leadsOn }: PanelText['choices'][number], index: number) {
    const words = element('span', {}, label);
    if (note) words.append(element('small', {}, note));
    const row = element('button', {}, words);
    row.type = 'button';
    row.setAttribute('role', 'menuitem');
    if (isChosen) row.classList.add('chosen');
    if (isChosen || leadsOn) row.insertAdjacentHTML('beforeend', icon(isChosen ? 'check' : 'next'));
    row.addEventListener('click', () => void this.follow(this.events.choose(index)));
    return element('li', {}, row);
  }

  #button(name: 'back', label: string, ask: () => Promise<PanelText | null>): HTMLElement {
    const made = element('button', {});
    made.type = 'button';
    made.setAttribute('aria-label', label);
    made.innerHTML = icon(name);
    made.addEventListener('click', () => void this.follow(ask()));
    return made;
  }
}
