import { createHash } from 'node:crypto';
import type { People, Person } from './people.ts';

export interface Account {
  readonly phone: string;
  /** Empty for those who joined with a code and have none. */
  readonly password: string;
  readonly person: Person;
}

/** The code that every text message of the sandbox would bring. */
const CODE = '246810';

/** Who can sign in, and with what. */
export class Accounts {
  readonly all: Account[];

  /** Codes that were asked for and not yet used, by ticket. */
  private readonly codes = new Map<number, string>();
  private lastTicket = 1000;

  constructor(private readonly people: People) {
    this.all = people.all.slice(0, 4).map((person, at) => ({
      phone: `1380000000${at + 1}`,
      password: `lantern${at + 1}`,
      person,
    }));
  }

  find(phone: string): Account | undefined {
    return this.all.find((account) => account.phone === phone);
  }

  /** `digest` is the hexadecimal SHA-256 of the password. */
  findByPassword(phone: string, digest: string): Account | undefined {
    const account = this.find(phone);
    if (!account?.password) return undefined;
    const expected = createHash('sha256').update(account.password).digest('hex');
    return expected === digest.toLowerCase() ? account : undefined;
  }

  /** As if a code were sent to the phone; the ticket names this code. */
  sendCode(phone: string): number {
    this.codes.set(++this.lastTicket, phone);
    return this.lastTicket;
  }

  codeFits(ticket: number, code: string): boolean {
    return code === CODE && this.codes.has(ticket);
  }

  /** Uses up the phone's codes. A phone that nobody has yet joins as a newcomer. */
  takeCode(phone: string, code: string): Account | undefined {
    const tickets = [...this.codes.keys()].filter((ticket) => this.codes.get(ticket) === phone);
    if (code !== CODE || tickets.length === 0) return undefined;
    for (const ticket of tickets) this.codes.delete(ticket);
    return this.find(phone) ?? this.join(phone);
  }

  remove(account: Account): void {
    this.all.splice(this.all.indexOf(account), 1);
  }

  /** For the person who looks at the application for the first time. */
  notes(): string[] {
    return [
      'Sign in with one of these, or with any other phone number as a newcomer:',
      ...this.all.map(({ phone, password, person }) => `  ${phone}  password ${password}  (${person.name})`),
      `The code is always ${CODE}.`,
    ];
  }

  private join(phone: string): Account {
    const account = { phone, password: '', person: this.people.add(`新朋友${phone.slice(-4)}`) };
    this.all.push(account);
    return account;
  }
}
