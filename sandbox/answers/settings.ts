/*
 * Tells an installed app whether a newer release exists, and closes the account of the person who
 * asks. Closing deletes nothing here: it marks the account and ends its sessions, and the sign-in
 * answers act on the mark.
 */
import { sessionRequests as wire } from '#account/session/sign_in_wire.ts';
import { updateWire } from '#account/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import { webPageUrl } from '../web_pages/addresses.ts';

export const settingsAnswers: AnswersOf = ({ deployment, world, sessions }) => ({
  [updateWire.path]({ params }) {
    const { version, notes, forced } = world.release;
    // Four digits per part keep versions in order: 1.12.0 becomes 100120000, above 1.9.3 at
    // 100090003.
    const number = Number(
      version
        .split('.')
        .map((part) => part.padStart(4, '0'))
        .join(''),
    );
    return {
      [updateWire.newer]: number > params.int(updateWire.installedNumber),
      [updateWire.version]: version,
      [updateWire.notes]: notes,
      [updateWire.forced]: forced,
      [updateWire.url]: webPageUrl(deployment, 'update'),
    };
  },

  /** Signs the person out everywhere. The next sign-in may cancel the closing. */
  [wire.closePath]({ person }) {
    const account = world.accounts.of(person);
    if (!account) throw refuse(20104, '这个账号已经注销');
    account.closing = true;
    sessions.closeAll(person);
  },
});
