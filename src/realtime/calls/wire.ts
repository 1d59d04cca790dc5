import { textTable } from '#core/text_table.ts';

/** Whom one can call, and the request for a call until it is answered. */
export const callWire = textTable({
  entriesPath: 'call/entries',
  openPath: 'call/request',
  alivePath: 'call/alive',
  closePath: 'call/cancel',

  id: 'id',
  owner: 'owner',
  isLive: 'live',
  price: 'price',

  key: 'key',
  withVideo: 'video',
  /** In seconds since 1970. */
  deadline: 'deadline',
  /** In seconds. */
  aliveInterval: 'alive_interval',

  answered: 'call_answered',
  declined: 'call_declined',
  /** Holds nothing but the id, as a text. */
  unavailable: 'call_unavailable',
  userId: 'user_id',
  userName: 'user_name',
  reason: 'reason',
});
