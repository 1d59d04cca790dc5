/*
 * Calls the methods of `Switches` that a JSON body names. All names are checked before the first
 * call, so one unknown name means that no switch is turned.
 */
import { decodeJsonMap } from '#core/json.ts';
import { type HttpHandler, readBody, sendText } from './http_server.ts';
import type { Switches } from './switches.ts';

const BY_HAND = [
  'drop',
  'loseReplies',
  'delay',
  'arriveLate',
  'refuse',
  'raisePrices',
  'push',
  'reset',
] as const;

/** Turns switches by hand: the body names them with their arguments, as in `{"delay": ["*", 3000]}`. */
export const switchesHandler =
  (switches: Switches): HttpHandler =>
  async (request, response) => {
    const wanted = Object.entries(decodeJsonMap(String(await readBody(request))));
    const known =
      wanted.length > 0 && wanted.every(([name]) => (BY_HAND as readonly string[]).includes(name));
    if (!known) return sendText(response, 400, `Send JSON with one of: ${BY_HAND.join(', ')}\n`);
    for (const [name, args] of wanted) {
      const turn = switches[name as (typeof BY_HAND)[number]] as (...args: unknown[]) => void;
      // A single argument needs no array: `{"loseReplies": 0.05}` calls `loseReplies(0.05)`.
      // `apply` supplies `this`, which the detached method would otherwise lose.
      turn.apply(switches, Array.isArray(args) ? args : [args]);
    }
    sendText(response, 200, 'done\n');
  };
