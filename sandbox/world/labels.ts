import { ACCOUNTS } from './accounts.ts';
import type { Person } from './people.ts';

/** A short text that people wear beside their name. */
interface Label {
  readonly id: number;
  readonly text: string;
  readonly color: string;
  /** Uses the colour for text and border, not for the background. */
  readonly outlined?: boolean;
  /** In coins. */
  readonly price: number;
  readonly about: string;
}

const labels: readonly Label[] = [
  { id: 1, text: '夜归人', color: '#FF9D6B', price: 60, about: '献给每一个踩着路灯回家的人。' },
  { id: 2, text: '桂花酒', color: '#FFC24F', price: 88, about: '秋天的第一口甜，只在巷子里卖。' },
  { id: 3, text: '听雨', color: '#5FB4EA', outlined: true, price: 88, about: '窗外有雨，屋里有灯。' },
  { id: 4, text: '早起的猫', color: '#2ECC8F', price: 120, about: '别问为什么早起，猫有猫的安排。' },
  { id: 5, text: '摘星星', color: '#B58CFF', price: 188, about: '伸手的时候，记得踮一踮脚。' },
  { id: 6, text: '掌灯人', color: '#FE2C55', price: 520, about: '总要有人，把灯一盏一盏点亮。' },
];

/** The labels on sale, their owners, and who wears which. */
export class Labels {
  readonly all = labels;
  private readonly owned = new Map<Person, Set<Label>>();
  private readonly worn = new Map<Person, Label>();

  /** Every third person starts with a label, except people with accounts. */
  constructor(people: readonly Person[]) {
    for (const [at, person] of people.entries()) {
      const label = labels[(at / 3) % labels.length]; // undefined unless `at` is a multiple of 3
      if (!label || at < ACCOUNTS) continue;
      this.owned.set(person, new Set([label]));
      this.worn.set(person, label);
    }
  }

  find(id: number): Label | undefined {
    return labels.find((label) => label.id === id);
  }

  wornBy(person: Person): Label | undefined {
    return this.worn.get(person);
  }

  has(person: Person, label: Label): boolean {
    return this.owned.get(person)?.has(label) ?? false;
  }

  /** Puts a label on, and buys it first if needed. Returns false if the coins do not suffice. */
  wear(person: Person, label: Label): boolean {
    if (!this.has(person, label)) {
      if (person.coins < label.price) return false;
      person.coins -= label.price;
      this.owned.set(person, new Set(this.owned.get(person)).add(label));
    }
    this.worn.set(person, label);
    return true;
  }
}
