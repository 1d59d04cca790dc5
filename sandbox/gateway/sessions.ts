import { randomUUID } from 'node:crypto';
import type { Person } from '../world/people.ts';

/** The sessions of signed-in people, by token. A person may have several, one for each device. */
export class Sessions {
  /** All tokens ever issued or used, for checks that none of them leaks. */
  readonly issued = new Set<string>();
  private readonly people = new Map<string, Person>();

  /**
   * `lasting` are the people who exist in every run. Their sessions stay valid when the sandbox restarts, until they
   * sign out.
   */
  constructor(private readonly lasting = new Set<Person>()) {}

  /** Signs a person in and returns the token. */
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

  /** Ends the person's sessions on all devices, as after a password change or when an account closes. */
  closeAll(person: Person): void {
    this.lasting.delete(person);
    for (const [token, one] of this.people) if (one === person) this.close(token);
  }

  /** Accepts a token from an earlier run. */
  private takeOver(token: string): void {
    const person = [...this.lasting].find(({ id }) => token.startsWith(`${id}.`));
    if (!person) return;
    this.issued.add(token);
    this.people.set(token, person);
  }
}
