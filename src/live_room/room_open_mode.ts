import { enumeration, type MemberOf } from '#core/enumeration.ts';

/** From where a live room was opened. It decides which rooms lie around it, and is told in reports. */
export const RoomOpenMode = enumeration('RoomOpenMode', {
  /** A link, a card or a person's sign: the room comes first, the feed's rooms after it. */
  link: { code: 0, source: 'link' },
  /** The feed's rooms one after the other: the room stands in its place there, and the feed goes along. */
  pager: { code: 1, source: 'pager' },
  /** The feed's rooms side by side: the room stands in its place there. */
  grid: { code: 2, source: 'grid' },
});
export type RoomOpenMode = MemberOf<typeof RoomOpenMode>;
