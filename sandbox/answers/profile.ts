/*
 * Changes a person's name once and looks in their bag for the card that a further change needs.
 * Who has used the change is remembered in memory.
 */
import { NAME_CARD } from '#data/gifts/owned_item.ts';
import { nameWire as wire } from '#screens/profile/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Person } from '../world/people.ts';
import { checkedName } from './checked_name.ts';
import { bagItemJson } from './wallet.ts';

/** The first change of name is free. Each further one uses a card. */
export const profileAnswers: AnswersOf = ({ world }) => {
  const renamed = new Set<Person>();

  return {
    [wire.changePath]({ params, person }) {
      if (renamed.has(person)) throw refuse(19419, '免费改名的机会已经用过了，再改名需要一张改名卡');
      // If `checkedName` throws, the person is not yet marked and can try another name.
      person.name = checkedName(params.text(wire.name), person, world.people);
      renamed.add(person);
    },

    [wire.cardPath]({ params, person }) {
      // Asking for another use or having no such card both end in null.
      const card = params.text(wire.cardUse) === wire.renaming && world.bags.ofKind(person, NAME_CARD);
      return { [wire.card]: card ? bagItemJson(card) : null };
    },
  };
};
