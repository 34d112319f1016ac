import { makeObservable, observable } from 'mobx';
import { newLoginBody } from '../backend/account-records';
import type { Scope } from '../base/scope';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { AccountServices } from './account-services';

export const PHONE_LENGTH = 11;

/** How long nobody can ask for another code, in seconds. */
const PAUSE = 60;

/** Has codes sent to a phone, with a pause after each. */
export class SmsCode {
  /** Until another code may be asked for; 0 when none are left. */
  secondsLeft = 0;
  #isAsking = false;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly api: Pick<AccountServices['api'], 'getCaptcha'>,
    private readonly scope: Scope,
  ) {
    makeObservable(this, { secondsLeft: observable });
    scope.add(() => clearInterval(this.#timer));
  }

  /** True when a code is on its way; a second tap sends no second one. Says by itself why not. */
  async request(phone: string, refusal: string): Promise<boolean> {
    if (this.#isAsking) return false;
    this.#isAsking = true;
    const problem = await this.#send(phone, refusal);
    this.#isAsking = false;
    if (this.scope.closed) return false;
    if (problem === null) this.#countDown();
    else dialogHost.showToast(problem, 'warning');
    return problem === null;
  }

  async #send(phone: string, refusal: string): Promise<string | null> {
    try {
      const { data, response } = await this.api.getCaptcha(newLoginBody(phone));
      return response.status === 200 && data.code === 200 ? null : data.msg || refusal;
    } catch {
      return refusal;
    }
  }

  /** Follows the clock, because timers of a hidden page come late. */
  #countDown(): void {
    const endsAt = performance.now() + PAUSE * 1000;
    this.secondsLeft = PAUSE;
    this.#timer = setInterval(() => {
      this.secondsLeft = Math.max(0, Math.round((endsAt - performance.now()) / 1000));
      if (this.secondsLeft === 0) clearInterval(this.#timer);
    }, 1000);
  }
}
