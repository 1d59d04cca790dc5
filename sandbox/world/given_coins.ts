import type { Person } from './people.ts';

/** The coins that each person has given. */
export class GivenCoins {
  private readonly byPerson = new Map<Person, number>();

  get total(): number {
    return [...this.byPerson.values()].reduce((sum, coins) => sum + coins, 0);
  }

  add(person: Person, coins: number): void {
    if (coins === 0) return; // a free gift brings nobody into a ranking
    this.byPerson.set(person, (this.byPerson.get(person) ?? 0) + coins);
  }

  /** The givers, the highest amount first. */
  ranked(): { person: Person; coins: number }[] {
    return [...this.byPerson]
      .map(([person, coins]) => ({ person, coins }))
      .sort((one, other) => other.coins - one.coins);
  }
}
