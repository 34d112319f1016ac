import { logcatd } from '../host/log';

const AT_ONCE = 100;

/** Lines for the host's log that come by the thousand: many travel as one. */
export class LogLines {
  #lines: string[] = [];

  readonly add = (line: string): void => {
    if (this.#lines.push(line) === AT_ONCE) this.write();
  };

  write(): void {
    if (this.#lines.length > 0) logcatd(this.#lines.join('\n'));
    this.#lines = [];
  }
}
