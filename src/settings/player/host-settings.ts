import { makeObservable, observableRef } from 'mobx';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';

/** A setting that the host keeps. */
interface HostSetting<T> {
  /** Shown when the host does not answer. */
  readonly initial: T;
  read(): Promise<T>;
  write(value: T): Promise<unknown>;
}

// biome-ignore lint/suspicious/noExplicitAny: a page has settings of several kinds
type Settings = Readonly<Record<string, HostSetting<any>>>;
type ValuesOf<S extends Settings> = {
  readonly [Name in keyof S]: S[Name] extends HostSetting<infer T> ? T : never;
};

/**
 * The settings of one page, read together when it opens. A change writes them all, so that the host
 * keeps what the page shows; but after a failed reading it writes itself alone, because the page then
 * shows nothing that the host has said.
 */
export class HostSettings<S extends Settings> {
  values: ValuesOf<S>;
  isLoading = true;
  #isKnown = false;

  constructor(
    /** For the console. */
    private readonly name: string,
    private readonly settings: S,
    private readonly scope: Scope,
  ) {
    this.values = mapValues(settings, ({ initial }) => initial);
    makeObservable(this, { values: observableRef, isLoading: true });
    void this.#load();
  }

  /** Shows a value that is still being chosen. */
  readonly show = <Name extends keyof S>(name: Name, value: ValuesOf<S>[Name]): void => {
    this.values = { ...this.values, [name]: value };
  };

  readonly choose = <Name extends keyof S>(name: Name, value: ValuesOf<S>[Name]): void => {
    this.show(name, value);
    void this.#save(name);
  };

  /** What a row needs to show and change a value. */
  readonly row = <Name extends keyof S>(name: Name) => ({
    value: this.values[name],
    onChanged: (value: ValuesOf<S>[Name]) => this.choose(name, value),
  });

  async #load(): Promise<void> {
    try {
      const names = Object.keys(this.settings);
      const answers = await Promise.all(names.map((name) => this.settings[name]!.read()));
      if (this.scope.closed) return;
      this.values = Object.fromEntries(
        names.map((name, index) => [name, answers[index]]),
      ) as ValuesOf<S>;
      this.#isKnown = true;
    } catch (error) {
      console.error(`加载${this.name}失败: ${errorText(error)}`);
    }
    this.isLoading = false;
  }

  async #save(changed: keyof S): Promise<void> {
    const names = this.#isKnown ? Object.keys(this.settings) : [changed];
    try {
      await Promise.all(names.map((name) => this.settings[name]!.write(this.values[name])));
    } catch (error) {
      console.error(`保存${this.name}失败: ${errorText(error)}`);
    }
  }
}

function mapValues<S extends Settings>(
  settings: S,
  read: (setting: HostSetting<unknown>) => unknown,
): ValuesOf<S> {
  const entries = Object.entries(settings).map(([name, setting]) => [name, read(setting)]);
  return Object.fromEntries(entries) as ValuesOf<S>;
}
