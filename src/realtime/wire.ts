import { textTable } from '#core/text_table.ts';

/** Where the realtime server is, and who may enter. */
export const connectionWire = textTable({
  path: 'realtime/connection',
  address: 'address',
  headerValue: 'headerValue',
  token: 'token',
  /** Gives a token for one private channel. */
  channelPath: 'realtime/channel',
  channel: 'channel',

  header: 'X-Realtime-Route',
  format: 'format',
  protobuf: 'protobuf',
});

/** The keys of every pushed message. */
export const pushWire = textTable({ kind: 'kind' });

/** Beside the keys of every report, one of which is called `channel` and means where the application came from. */
export const realtimeLogWire = textTable({ channel: 'realtime_channel' });
