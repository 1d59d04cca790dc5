/*
 * Knows for each path the one request kind and HTTP method in which it must be called, and refuses
 * a call that comes in another form. A path without an entry counts as a signed POST, even if
 * nothing answers it. A new call in any other form therefore needs an entry in the table, or it is
 * refused.
 */
import { chatRequests } from '#account/chat/wire.ts';
import { giftRequests, itemRequests, ownedItemRequests, walletWire } from '#account/wire.ts';
import { roomRequests } from '#live_room/wire.ts';
import type { GatewayCall, RequestKind } from '#net/gateway.ts';
import { callWire } from '#realtime/calls/wire.ts';
import { seriesViewWire } from '#screens/series/wire.ts';
import { deviceReportWire } from '#telemetry/wire.ts';
import { refuse, WRONG_CALL } from './refusal.ts';

type Format = `${RequestKind} ${'GET' | 'POST'}`;

/** The calls that are not a signed POST. */
const exceptions: Readonly<Record<string, Format>> = {
  [chatRequests.conversationsPath]: 'chat GET',
  [chatRequests.messagesPath]: 'chat GET',
  [chatRequests.deletePath]: 'chat GET',
  [chatRequests.removedPath]: 'chat POST',
  [chatRequests.readPath]: 'chat POST',
  [chatRequests.sendPath]: 'chat POST',
  [roomRequests.contestPath]: 'live GET',
  [roomRequests.contestRulesPath]: 'live GET',
  [roomRequests.callOfferPath]: 'plain GET',
  [walletWire.productsPath]: 'plain GET',
  [itemRequests.unlockWithTicketsPath]: 'plain GET',
  [ownedItemRequests.usePath]: 'plain POST',
  [callWire.somebodyPath]: 'plain POST',
  [seriesViewWire.likePath]: 'plain POST',
  [deviceReportWire.path]: 'plain POST',
  [giftRequests.quickPath]: 'signed GET',
};

type Call = Pick<GatewayCall, 'kind' | 'method' | 'path'>;

/** Refuses calls of another kind or method than the service expects. */
export function checkFormat({ kind, method = 'POST', path }: Call): void {
  // A missing `method` counts as POST. A chat GET to an unlisted path fails with `expected signed
  // POST, got chat GET`.
  const expected = exceptions[path] ?? 'signed POST';
  const sent: Format = `${kind} ${method}`;
  // The gateway also collects refusals with this code in `sandbox.wrongCalls`.
  if (sent !== expected) throw refuse(WRONG_CALL, `expected ${expected}, got ${sent}`);
}
