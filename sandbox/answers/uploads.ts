/*
 * Answers upload requests from the storage, on behalf of the person who asks: one gives
 * credentials and their expiration, the other a ticket for a module.
 */
import { uploadWire as wire } from '#media/upload/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';

export const uploadAnswers: AnswersOf = ({ storage }) => ({
  [wire.credentialsPath]: ({ person }) => {
    const { accessKeyId, accessKeySecret, securityToken, expiration } = storage.grant(person);
    return {
      [wire.accessKeyId]: accessKeyId,
      [wire.accessKeySecret]: accessKeySecret,
      [wire.securityToken]: securityToken,
      [wire.expiration]: expiration,
    };
  },

  // The extension may be left out.
  [wire.ticketPath]: ({ params, person }) =>
    storage.ticketFor(person, params.text(wire.module), params.optionalText(wire.extension) ?? ''),
});
