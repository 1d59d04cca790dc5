import { randomUUID } from 'node:crypto';
import type { Person } from '../world/people.ts';

/** Who is signed in, by token. One person may be signed in on several devices. */
export class Sessions {
  /** Every token ever given, for those who look where it must not be. */
  readonly issued = new Set<string>();
  private readonly people = new Map<string, Person>();

  /** Signs a person in and gives the token. */
  open(person: Person): string {
    const token = randomUUID();
    this.issued.add(token);
    this.people.set(token, person);
    return token;
  }

  personOf(token: string): Person | undefined {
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
    for (const [token, one] of this.people) if (one === person) this.people.delete(token);
  }
}
