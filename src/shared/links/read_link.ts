import { textTable } from '#core/text_table.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { RoomId, UserId } from '#data/ids.ts';

const wire = textTable({
  outside: 'outside:',
  target: 'url',
  live: 'live:',
  room: 'room',
  roomId: 'id',
  page: 'page:',
  profile: 'profile',
  userId: 'userId',
  topUp: 'topUp',
  coins: 'wallet/coins',
});

/** A link that only this application understands. */
export type OwnLink =
  | { readonly kind: 'room'; readonly roomId: RoomId }
  | { readonly kind: 'person'; readonly userId: UserId }
  | { readonly kind: 'coins' }
  /** A web page that opens in the phone's browser. */
  | { readonly kind: 'outside'; readonly address: URL };

export type Link =
  | OwnLink
  /** Not every web page may be shown: see `isWebAddress`. */
  | { readonly kind: 'webPage'; readonly address: URL }
  /** A page of the application, without a parameter that the page needs. */
  | { readonly kind: 'incomplete' }
  | { readonly kind: 'unknown' };

/**
 * Reads a link from a message, banner, notice or web page:
 *
 *     https://a.example/x                a web page
 *     live://room?id=7                   a live room
 *     page://profile?userId=10002        a person
 *     page://topUp, page://wallet/coins  buying coins
 *     outside://?url=https%3A%2F%2F…     a web page in the phone's browser
 */
export function readLink(text: string): Link {
  const address = tryParseUri(text);
  if (!address) return { kind: 'unknown' };
  const { protocol, host, pathname, searchParams } = address;
  if (/^https?:$/.test(protocol)) return { kind: 'webPage', address };
  if (protocol === wire.outside) {
    const target = tryParseUri(searchParams.get(wire.target));
    return target ? { kind: 'outside', address: target } : { kind: 'unknown' };
  }
  switch (protocol + host + pathname) {
    case wire.live + wire.room: {
      const roomId = searchParams.get(wire.roomId);
      return roomId === null ? { kind: 'incomplete' } : { kind: 'room', roomId };
    }
    case wire.page + wire.profile: {
      const userId = searchParams.get(wire.userId);
      return userId === null ? { kind: 'incomplete' } : { kind: 'person', userId };
    }
    case wire.page + wire.topUp:
    case wire.page + wire.coins:
      return { kind: 'coins' };
    default:
      return { kind: 'unknown' };
  }
}
