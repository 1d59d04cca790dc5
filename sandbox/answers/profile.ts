import { checkShortText } from '#account/check_short_text.ts';
import { ownedItemWire } from '#data/wire.ts';
import { nameWire as wire } from '#screens/profile/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse, WRONG_CALL } from '../gateway/refusal.ts';
import type { Person } from '../world/people.ts';

const CARD_ID = 501;
/** Of what people own, the kind of cards for a change of name. */
const CARD_KIND = 5;
const CARDS_AT_FIRST = 2;

/** The first change of name is free, each further one costs a card. */
export const profileAnswers: AnswersOf = ({ world }) => {
  const renamed = new Set<Person>();
  const cards = new Map<Person, number>();
  const cardsOf = (person: Person) => cards.get(person) ?? CARDS_AT_FIRST;

  const rename = (person: Person, name: string) => {
    const problem = checkShortText(name);
    if (problem !== null) throw refuse(WRONG_CALL, problem);
    person.name = name;
  };

  return {
    [wire.changePath]({ params, person }) {
      if (renamed.has(person)) throw refuse(19419, '免费改名的机会已经用过了，再改名需要一张改名卡');
      rename(person, params.text(wire.name));
      renamed.add(person);
    },

    [wire.cardPath]: ({ person }) => ({
      [wire.card]: {
        [ownedItemWire.id]: CARD_ID,
        [ownedItemWire.name]: '改名卡',
        [ownedItemWire.imageUrl]: world.media.giftUrl('star'),
        [ownedItemWire.kind]: CARD_KIND,
        [ownedItemWire.count]: cardsOf(person),
      },
    }),

    [wire.useCardPath]({ params, person }) {
      const forThemselves = params.text(wire.userId) === person.id;
      if (!forThemselves || params.int(wire.cardId) !== CARD_ID) throw refuse(WRONG_CALL, 'no such card');
      if (cardsOf(person) < params.int(wire.count)) throw refuse(404, '改名卡用完了');
      rename(person, params.text(wire.name));
      cards.set(person, cardsOf(person) - params.int(wire.count));
    },
  };
};
