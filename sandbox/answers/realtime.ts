/*
 * Hands out the address and tokens for the realtime connection, and forwards each push to the
 * personal channel of its receiver. The listener is registered once, when the answers are created.
 */
import { connectionWire as wire } from '#realtime/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import { personalChannel } from './account.ts';

export const realtimeAnswers: AnswersOf = ({ realtime, pushes, world }) => {
  pushes.listen(({ personId, message }) => {
    const person = world.people.find(personId);
    // A push for an unknown person is dropped without an error.
    if (person) realtime.channels.publish(personalChannel(person), JSON.stringify(message));
  });

  return {
    [wire.path]: ({ person }) => ({
      [wire.address]: realtime.address,
      [wire.headerValue]: 'sandbox',
      [wire.token]: realtime.tokens.give(person.id),
    }),

    [wire.channelPath]({ params, person }) {
      const channel = params.text(wire.channel);
      // Compared before a token is made, so a token for a channel is given only to its owner.
      if (channel !== personalChannel(person)) throw refuse(403, '这不是你的频道');
      return { [wire.token]: realtime.tokens.give(person.id, channel) };
    },
  };
};
