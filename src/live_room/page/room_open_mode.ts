import { enumeration, type MemberOf } from '#core/enumeration.ts';

/** How a live room was opened. Decides which rooms surround it, and is reported in telemetry. */
export const RoomOpenMode = enumeration('RoomOpenMode', {
  /** From a link, a card or a person's live tag: the room comes first, the feed's rooms after it. */
  link: { code: 0, source: 'link' },
  /** From the feed's pager: the room keeps its place in the list. */
  pager: { code: 1, source: 'pager' },
  /** From the feed's grid: the room keeps its place in the list. */
  grid: { code: 2, source: 'grid' },
});
export type RoomOpenMode = MemberOf<typeof RoomOpenMode>;
