import { textTable } from '#core/text_table.ts';

/** The list of people to call, and call requests until they are answered. */
export const callWire = textTable({
  entriesPath: 'call/entries',
  openPath: 'call/request',
  alivePath: 'call/alive',
  closePath: 'call/cancel',
  entryPath: 'call/entry',
  somebodyPath: 'call/somebody',
  channelPath: 'call/channel',
  tokenPath: 'call/voice_token',
  joinedPath: 'call/joined',
  endPath: 'call/end',

  /** Someone who takes calls. Their profile and voice clip are in the same map. */
  id: 'id',
  entryId: 'entryId',
  isLive: 'live',
  price: 'price',
  caption: 'caption',
  videoUrl: 'video_url',
  introductionUrl: 'introduction_url',

  key: 'key',
  withVideo: 'video',
  /** In seconds since 1970. */
  deadline: 'deadline',
  /** In seconds. */
  aliveInterval: 'alive_interval',

  answered: 'call_answered',
  declined: 'call_declined',
  /** Holds only the id, as a text. */
  unavailable: 'call_unavailable',
  userId: 'user_id',
  userName: 'user_name',
  reason: 'reason',

  /** Contains the message that a call has ended. */
  ended: 'call_ended',
  callId: 'call_id',
  seconds: 'seconds',
  /** The purpose of the token. */
  use: 'use',
  roomId: 'room_id',
  channelId: 'channel_id',
  token: 'token',
});
