/*
 * Builds a row of buttons and reports a click by the button's name to the one callback given at
 * construction. Each `show` replaces the whole row.
 */
import { element } from '../element';
import { type IconName, icon } from './icons';

export interface ButtonText {
  readonly name: string;
  readonly label: string;
}

const drawings: Readonly<Record<string, IconName>> = {
  speed: 'speed',
  definition: 'definition',
  subtitle: 'subtitle',
  sound: 'sound',
  episodes: 'episodes',
  more: 'more',
};

/** What can be chosen for the film: a drawing and a word for each. */
export class ButtonRow {
  readonly element = element('nav', {});

  constructor(private readonly press: (name: string) => void) {}

  show(buttons: readonly ButtonText[]): void {
    this.element.replaceChildren(
      ...buttons.map(({ name, label }) => {
        const made = element('button', {});
        made.type = 'button';
        // A name without a drawing gets that of `more`. The icon goes in first, since setting
        // `innerHTML` later would wipe out the label.
        made.innerHTML = icon(drawings[name] ?? 'more');
        made.append(element('span', {}, label));
        made.addEventListener('click', () => this.press(name));
        return made;
      }),
    );
  }
}
