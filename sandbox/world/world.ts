import { Accounts } from './accounts.ts';
import { People } from './people.ts';

/**
 * The people behind the sandbox, what they made and what they do. It begins the same in every run and
 * is kept in memory only.
 */
export class World {
  readonly people: People;
  readonly accounts: Accounts;

  /** Pictures and videos stand below `mediaUrl`. */
  constructor(mediaUrl: string) {
    this.people = new People(mediaUrl);
    this.accounts = new Accounts(this.people);
  }
}
