import { createHash } from 'node:crypto';
import type { People, Person } from './people.ts';

export interface Account {
  readonly phone: string;
  /** Empty for people who signed up with a code. */
  readonly password: string;
  readonly person: Person;
  /** The person has requested to close the account. They can cancel that at the next sign-in. */
  closing: boolean;
}

interface SentCode {
  readonly phone: string;
  readonly sentAt: number;
  wrongTries: number;
}

/** The verification code of every text message in the sandbox. */
const CODE = '246810';
const CODE_LASTS_MS = 5 * 60_000;
const MAX_WRONG_TRIES = 5;

/** The number of people, from the first, who have an account. */
export const ACCOUNTS = 5;

/** The accounts, with their phone numbers, passwords and codes. */
export class Accounts {
  readonly all: Account[];

  /** The requested codes that are still unused, by ticket. */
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

  /** Whether the account exists from the start, and so may have data on another device. */
  isSeeded(person: Person): boolean {
    return this.people.all.indexOf(person) < ACCOUNTS;
  }

  of(person: Person): Account | undefined {
    return this.all.find((account) => account.person === person);
  }

  /** Finds an account by phone or person id. `digest` is the hexadecimal SHA-256 of the password. */
  findByPassword(phoneOrId: string, digest: string): Account | undefined {
    const account = this.all.find(({ phone, person }) => phoneOrId === phone || phoneOrId === person.id);
    if (!account?.password) return undefined;
    const expected = createHash('sha256').update(account.password).digest('hex');
    return expected === digest.toLowerCase() ? account : undefined;
  }

  /** Pretends to send a code to the phone. Returns the ticket of the code. */
  sendCode(phone: string): number {
    this.codes.set(++this.lastTicket, { phone, sentAt: Date.now(), wrongTries: 0 });
    return this.lastTicket;
  }

  /** `spent` means that the code was used, has expired, or had too many wrong guesses. */
  checkCode(ticket: number, code: string): 'fits' | 'wrong' | 'spent' {
    const sent = this.codes.get(ticket);
    if (!sent || Date.now() - sent.sentAt > CODE_LASTS_MS || sent.wrongTries >= MAX_WRONG_TRIES) {
      return 'spent';
    }
    if (code === CODE) return 'fits';
    sent.wrongTries++;
    return 'wrong';
  }

  /** Checks a code and uses up all codes of the phone. Creates an account for an unknown phone. */
  takeCode(phone: string, code: string): { account: Account; joined: boolean } | undefined {
    const tickets = [...this.codes.keys()].filter((ticket) => this.codes.get(ticket)?.phone === phone);
    if (!tickets.some((ticket) => this.checkCode(ticket, code) === 'fits')) return undefined;
    for (const ticket of tickets) this.codes.delete(ticket);
    const known = this.find(phone);
    return { account: known ?? this.join(phone), joined: !known };
  }

  /** Explains how to sign in, for a first look at the application. */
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
    // The application keeps messages by id. So a newcomer has the same ids in every run, and nobody else gets them.
    const hash = createHash('sha256').update(phone).digest().readUInt32BE();
    const number = 1_000_000 + (hash % 50_000_000);
    const person = this.people.add(`新朋友${String(number).slice(-4)}`, number);
    const account = { phone, password: '', person, closing: false };
    this.all.push(account);
    return account;
  }
}
