import { type ShareHost, serveShares } from '../../sources/testing/share-host';
import type { Phone, Phones } from './phones';
import type { UnderWay } from './under-way';

/** The user's phones, of which he holds one at a time. */
export class PhonesInUse {
  readonly #opened: Phone[] = [];
  /** The server at home, as each phone sees it. */
  readonly nas: ShareHost[] = [];

  constructor(
    private readonly phones: Pick<Phones, 'openPhone'>,
    private readonly underWay: UnderWay,
  ) {}

  get all(): readonly Phone[] {
    return this.#opened;
  }

  get(phone: number): Phone {
    return this.#opened[phone]!;
  }

  async add(filesAtHome: readonly string[]): Promise<void> {
    const phone = await this.phones.openPhone();
    this.#opened.push(phone);
    this.nas.push(serveShares(phone.host, filesAtHome));
  }

  /** Ends when the phone rests again: the next one to be used must not meet its work. */
  async use<T>(phone: number, work: (phone: Phone) => Promise<T>): Promise<T> {
    const used = this.get(phone);
    used.use();
    const result = await work(used);
    await this.underWay.end();
    return result;
  }

  /** Closes the app and opens it again. */
  async reopen(phone: number): Promise<void> {
    const last = this.get(phone);
    last.session.close();
    await this.underWay.end();
    this.#opened[phone] = await this.phones.openPhone(last);
    await this.use(phone, (opened) => opened.start());
  }
}
