import { textTable } from '#core/text_table.ts';

/** The realtime server's address and the tokens for it. */
export const connectionWire = textTable({
  path: 'realtime/connection',
  address: 'address',
  headerValue: 'headerValue',
  token: 'token',
  /** Returns a token for one private channel. */
  channelPath: 'realtime/channel',
  channel: 'channel',

  header: 'X-Realtime-Route',
  format: 'format',
  protobuf: 'protobuf',
});

/** The key that every pushed message has. */
export const pushWire = textTable({ kind: 'kind' });

/** A key of its own, because `channel` in reports means where the application was installed from. */
export const realtimeLogWire = textTable({ channel: 'realtime_channel' });
