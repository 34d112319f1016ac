/** What to do to requests instead of answering them as usual. */
export interface Fault {
  /** Which path; a "*" at its end stands for anything. */
  path: string;
  /** Which method; any when absent. */
  method?: string;
  /** How many requests it hits; every one when absent. */
  times?: number;
  /** Milliseconds to wait first. With nothing else set, the usual answer follows. */
  delay?: number;
  /** Take the request and never answer. */
  noAnswer?: boolean;
  /** Cut the connection. */
  cut?: boolean;
  /** Cut it after so many bytes of the usual answer. */
  cutAfter?: number;
  /** Sends the usual answer at so many bytes a second. */
  pace?: number;
  /** HTTP status of the answer. */
  status?: number;
  /** Sends the request on to this address; with status 307 when no other is given. */
  location?: string;
  /** "code" of the answer's envelope. */
  code?: number;
  /** "msg" of the answer's envelope. */
  msg?: string;
  /** Say that the token has expired, in this server's own way. */
  expired?: boolean;
  /** The whole answer: a text, or anything else as JSON. */
  body?: unknown;
}

/** The faults that are set at one server. The one set last goes first. */
export class Faults {
  #faults: Fault[] = [];

  get all(): readonly Fault[] {
    return this.#faults;
  }

  set(fault: Fault): void {
    if (typeof fault?.path !== 'string') throw new Error('a fault needs a path');
    this.#faults.unshift({ ...fault });
  }

  clear(): void {
    this.#faults = [];
  }

  /** The fault that hits this request, which counts as one of its times. */
  take(method: string, path: string): Fault | undefined {
    const fault = this.#faults.find(
      (one) => (!one.method || one.method === method) && matchesPath(one.path, path),
    );
    if (fault?.times !== undefined) {
      fault.times -= 1;
      if (fault.times <= 0) this.#faults = this.#faults.filter((one) => one !== fault);
    }
    return fault;
  }
}

/** "/a/*" matches everything below "/a/", any other pattern only itself. */
export function matchesPath(pattern: string, path: string): boolean {
  return pattern.endsWith('*') ? path.startsWith(pattern.slice(0, -1)) : path === pattern;
}
