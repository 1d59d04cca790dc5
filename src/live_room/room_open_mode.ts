import { enumeration, type MemberOf } from '#core/enumeration.ts';

/** From where a live room was opened. It decides which rooms lie around it, and is told in reports. */
export const RoomOpenMode = enumeration('RoomOpenMode', {
  /** A link, a card or a notice: the room comes first, all others after it. */
  link: { code: 0, source: 'link' },
  /** The list of the rooms: the room stands in its place there. */
  list: { code: 1, source: 'list' },
  /** Its host, wherever they were met. */
  host: { code: 2, source: 'host' },
});
export type RoomOpenMode = MemberOf<typeof RoomOpenMode>;
