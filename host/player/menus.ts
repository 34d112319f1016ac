import { HostError } from '../../src/host/host';

/** A small menu over the film. What a choice does is its own affair. */
export interface Panel {
  readonly title: string;
  readonly note?: string;
  readonly choices: readonly MenuChoice[];
}
export interface MenuChoice {
  readonly label: string;
  /** Small, below the label. */
  readonly note?: string;
  readonly isChosen?: boolean;
  /** Leads to another panel. */
  readonly leadsOn?: boolean;
  /** Answers the panel that follows; after anything else the menu closes. */
  choose(): unknown;
}

/** A button below the film, and the menu that it opens. */
export interface Menu {
  /** Also names its drawing. */
  readonly name: string;
  /** What is chosen now, in a few signs. */
  label(): string;
  open(): Panel | Promise<Panel>;
}

/** A panel as the view draws it; it answers with the number of a choice. */
export interface PanelText {
  readonly title: string;
  readonly note?: string;
  readonly hasBack: boolean;
  readonly choices: readonly Omit<MenuChoice, 'choose'>[];
}

/** The panels that the user has gone through, the open one last. */
export class OpenPanels {
  #panels: Panel[] = [];

  /** Begins anew, with this panel. */
  show(panel: Panel): PanelText {
    this.#panels = [panel];
    return this.#text()!;
  }

  /** Null: the menu closes. */
  async choose(index: number): Promise<PanelText | null> {
    const panel = this.#panels.at(-1);
    const next = await panel?.choices[index]?.choose();
    // Who has gone elsewhere meanwhile does not want to be fetched back.
    if (this.#panels.at(-1) !== panel) return this.#text();
    if (isPanel(next)) this.#panels.push(next);
    else this.#panels = [];
    return this.#text();
  }

  back(): PanelText | null {
    this.#panels.pop();
    return this.#text();
  }

  #text(): PanelText | null {
    const panel = this.#panels.at(-1);
    if (!panel) return null;
    const { title, note, choices } = panel;
    const texts = choices.map(({ choose: _, ...text }) => text);
    return { title, note, hasBack: this.#panels.length > 1, choices: texts };
  }
}

function isPanel(value: unknown): value is Panel {
  return typeof value === 'object' && value !== null && 'choices' in value;
}

/** A failure in one sentence, fit for the user. */
export function sentenceOf(error: unknown): string {
  return error instanceof HostError && error.message ? error.message : '操作失败，请重试';
}
