import { makeObservable, observableRef } from 'mobx';
import type { Preference } from '../app/preference';
import { errorText } from '../base/mask-secrets';
import { dialogHost } from '../ui/dialogs/dialog-host';

/** A setting as its page shows it: a choice counts at once, and goes back if it cannot be kept. */
export class ShownPreference<T> {
  #isChosen = false;

  constructor(
    private readonly preference: Pick<Preference<T>, 'get' | 'set'>,
    /** Shown until the stored value is there. */
    public value: T,
    /** Runs after each choice that was kept. */
    private readonly onKept = () => {},
  ) {
    makeObservable(this, { value: observableRef });
    void this.#load();
  }

  async #load(): Promise<void> {
    const stored = await this.preference.get();
    if (!this.#isChosen) this.value = stored;
  }

  readonly choose = async (value: T): Promise<void> => {
    const previous = this.value;
    this.#isChosen = true;
    this.value = value;
    try {
      await this.preference.set(value);
      this.onKept();
    } catch (error) {
      if (this.value === value) this.value = previous;
      dialogHost.showToast(`设置保存失败: ${errorText(error)}`, 'warning');
    }
  };
}
