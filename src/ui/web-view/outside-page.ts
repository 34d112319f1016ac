import type { Scope } from '../../base/scope';
import { host } from '../../host/current';
import type { WebView, WebViewOptions } from '../../host/host';

interface Frame {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** A page of another server, shown inside one of ours by `WebViewArea`. It ends with the scope. */
export class OutsidePage {
  readonly #view: Promise<WebView>;

  constructor(
    private readonly options: WebViewOptions,
    scope: Scope,
  ) {
    this.#view = host().webView.open(options);
    this.#view.catch(this.#reportFailure);
    scope.add(() => this.#tell((view) => view.close()));
  }

  async reload(): Promise<void> {
    await this.#view.then((view) => view.reload()).catch(this.#reportFailure);
  }

  async run(script: string): Promise<string> {
    return (await this.#view).run(script);
  }

  show(frame: Frame): void {
    this.#tell((view) => {
      view.place(frame);
      view.setVisible(true);
    });
  }

  hide(): void {
    this.#tell((view) => view.setVisible(false));
  }

  /** A view that could not be opened has said so already. */
  #tell(run: (view: WebView) => void): void {
    this.#view.then(run, () => {});
  }

  readonly #reportFailure = (error: unknown) => {
    const { url, onEvent } = this.options;
    onEvent?.({ type: 'error', url, message: String(error), mainFrame: true });
  };
}
