import type { Person } from './people.ts';

/** The usual packages of coins, with their prices in cents. */
const packages = [
  { priceCents: 600, coins: 60 },
  { priceCents: 1800, coins: 180 },
  { priceCents: 3000, coins: 300 },
  { priceCents: 6800, coins: 700 },
  { priceCents: 12_800, coins: 1340 },
  { priceCents: 32_800, coins: 3500 },
] as const;

/** The packages of coins on sale. Where coins cost `factor` times as much, a package holds fewer. */
export const coinProducts = (factor: number) =>
  packages.map(({ priceCents, coins }) => ({ priceCents, coins: Math.floor(coins / factor) }));

interface Order {
  readonly person: Person;
  readonly priceCents: number;
}

/** The orders for coins. */
export class Orders {
  private readonly open = new Map<string, Order>();
  private readonly paid = new Set<string>();
  private last = 0;

  create(person: Person, priceCents: number): string {
    const id = `P${++this.last}`;
    this.open.set(id, { person, priceCents });
    return id;
  }

  find(id: string): Order | undefined {
    return this.open.get(id);
  }

  /**
   * Pays an order and adds the coins that it buys where they cost `factor` times as much as usual. Paying it again,
   * after a lost answer, succeeds without adding more. Returns false for an unknown order.
   */
  pay(id: string, factor: number): boolean {
    if (this.paid.has(id)) return true;
    const order = this.open.get(id);
    const product = coinProducts(factor).find(({ priceCents }) => priceCents === order?.priceCents);
    if (!order || !product) return false;
    this.open.delete(id);
    this.paid.add(id);
    order.person.coins += product.coins;
    return true;
  }
}
