import { createHash } from 'node:crypto';
import type { People, Person } from './people.ts';

export interface Account {
  readonly phone: string;
  /** Empty for those who joined with a code and have none. */
  readonly password: string;
  readonly person: Person;
  /** The person has asked to close it. Signing in again takes that back, if they want to. */
  closing: boolean;
}

interface SentCode {
  readonly phone: string;
  readonly sentAt: number;
  wrongTries: number;
}

/** The code that every text message of the sandbox would bring. */
const CODE = '246810';
const CODE_LASTS_MS = 5 * 60_000;
const MOST_WRONG_TRIES = 5;

/** So many of the first people can sign in. */
export const ACCOUNTS = 5;

/** Who can sign in, and with what. */
export class Accounts {
  readonly all: Account[];

  /** Codes that were asked for and not yet used, by ticket. */
  private readonly codes = new Map<number, SentCode>();
  private lastTicket = 1000;

  constructor(private readonly people: People) {
    this.all = people.all.slice(0, ACCOUNTS).map((person, at) => ({
      phone: `1380000000${at + 1}`,
      password: `lantern${at + 1}`,
      person,
      closing: at === 4,
    }));
  }

  find(phone: string): Account | undefined {
    return this.all.find((account) => account.phone === phone);
  }

  /** Has been here since the world began, and may have left things on another device. */
  isSeeded(person: Person): boolean {
    return this.people.all.indexOf(person) < ACCOUNTS;
  }

  of(person: Person): Account | undefined {
    return this.all.find((account) => account.person === person);
  }

  /** By phone or by the person's id; `digest` is the hexadecimal SHA-256 of the password. */
  findByPassword(phoneOrId: string, digest: string): Account | undefined {
    const account = this.all.find(({ phone, person }) => phoneOrId === phone || phoneOrId === person.id);
    if (!account?.password) return undefined;
    const expected = createHash('sha256').update(account.password).digest('hex');
    return expected === digest.toLowerCase() ? account : undefined;
  }

  /** As if a code were sent to the phone; the ticket names this code. */
  sendCode(phone: string): number {
    this.codes.set(++this.lastTicket, { phone, sentAt: Date.now(), wrongTries: 0 });
    return this.lastTicket;
  }

  /** `spent` when it was used, is too old or was guessed at too often: only a new one helps. */
  checkCode(ticket: number, code: string): 'fits' | 'wrong' | 'spent' {
    const sent = this.codes.get(ticket);
    if (!sent || Date.now() - sent.sentAt > CODE_LASTS_MS || sent.wrongTries >= MOST_WRONG_TRIES) {
      return 'spent';
    }
    if (code === CODE) return 'fits';
    sent.wrongTries++;
    return 'wrong';
  }

  /** Uses up the phone's codes. A phone that nobody has yet joins as a newcomer. */
  takeCode(phone: string, code: string): { account: Account; joined: boolean } | undefined {
    const tickets = [...this.codes.keys()].filter((ticket) => this.codes.get(ticket)?.phone === phone);
    if (!tickets.some((ticket) => this.checkCode(ticket, code) === 'fits')) return undefined;
    for (const ticket of tickets) this.codes.delete(ticket);
    const known = this.find(phone);
    return { account: known ?? this.join(phone), joined: !known };
  }

  /** For the person who looks at the application for the first time. */
  notes(): string[] {
    return [
      'Sign in with one of these, or with any other phone number as a newcomer:',
      ...this.all.map(
        ({ phone, password, person, closing }) =>
          `  ${phone}  password ${password}  (${person.name}${closing ? ', is closing the account' : ''})`,
      ),
      `The code is always ${CODE}.`,
    ];
  }

  private join(phone: string): Account {
    const person = this.people.add(`新朋友${phone.slice(-4)}`);
    const account = { phone, password: '', person, closing: false };
    this.all.push(account);
    return account;
  }
}
