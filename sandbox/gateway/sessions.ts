import { randomUUID } from 'node:crypto';
import type { Person } from '../world/people.ts';

/** Who is signed in, by token. One person may be signed in on several devices. */
export class Sessions {
  /** Every token ever given or used, for those who look where it must not be. */
  readonly issued = new Set<string>();
  private readonly people = new Map<string, Person>();

  /**
   * `lasting` are those who are there in every run: their sessions go on when the sandbox starts again,
   * until they end them.
   */
  constructor(private readonly lasting = new Set<Person>()) {}

  /** Signs a person in and gives the token. */
  open(person: Person): string {
    const token = `${person.id}.${randomUUID()}`;
    this.issued.add(token);
    this.people.set(token, person);
    return token;
  }

  personOf(token: string): Person | undefined {
    if (!this.issued.has(token)) this.takeOver(token);
    return this.people.get(token);
  }

  has(person: Person): boolean {
    return [...this.people.values()].includes(person);
  }

  close(token: string): void {
    this.people.delete(token);
  }

  /** On every device, as after a change of password or a closed account. */
  closeAll(person: Person): void {
    this.lasting.delete(person);
    for (const [token, one] of this.people) if (one === person) this.close(token);
  }

  /** From an earlier run. */
  private takeOver(token: string): void {
    const person = [...this.lasting].find(({ id }) => token.startsWith(`${id}.`));
    if (!person) return;
    this.issued.add(token);
    this.people.set(token, person);
  }
}
