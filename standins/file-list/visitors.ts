import { randomUUID } from 'node:crypto';

const TRIES = 5;
const LOCKED_FOR = 5 * 60_000;

export interface Login {
  username: string;
  password: string;
}

/** Who may come in. Five wrong passwords lock everybody out, and each further try prolongs it. */
export class Visitors {
  readonly #tokens = new Set<string>();
  #failures = 0;
  #lockedUntil = 0;

  constructor(private readonly login: Login) {}

  /** 200, 401 for a wrong login, or 429 while locked. */
  check({ username, password }: Partial<Login>): 200 | 401 | 429 {
    const isRight = username === this.login.username && password === this.login.password;
    if (Date.now() < this.#lockedUntil || this.#failures >= TRIES) {
      this.#lockedUntil = Date.now() + LOCKED_FOR;
      this.#failures = 0;
      return 429;
    }
    this.#failures = isRight ? 0 : this.#failures + 1;
    return isRight ? 200 : 401;
  }

  newToken(): string {
    const token = randomUUID();
    this.#tokens.add(token);
    return token;
  }

  knows(token: string | undefined): boolean {
    return this.#tokens.has(token ?? '');
  }
}
