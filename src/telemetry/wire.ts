/*
 * Holds the fixed texts of telemetry records and of a few other messages, as tables that lead from
 * the names used in code to the texts themselves. The two sides can differ, as with `durationMs`
 * and `duration`, so changing a value is not the same as renaming a property. Some tables hold
 * keys and others hold values: `leaveReason` is a key in `fieldKeys`, while `Visits` fills that
 * field with a text from `recordTexts`.
 */
import { textTable } from '#core/text_table.ts';

/** The log service's keys for the values of `TrackField`. */
export const fieldKeys = textTable({
  launchSource: 'launch_source',
  page: 'page',
  previousPage: 'previous_page',
  entry: 'entry',
  scene: 'scene',
  sent: 'sent',
  control: 'control',
  taps: 'taps',
  layout: 'layout',
  switchedTo: 'switched_to',
  durationMs: 'duration',
  contentKind: 'content_kind',
  contentId: 'content_id',
  source: 'source',
  position: 'position',
  messageKey: 'message_key',
  outcome: 'outcome',
  searchId: 'search_id',
  resultKind: 'result_kind',
  resultCount: 'result_count',
  signInMethod: 'sign_in_method',
  newAccount: 'new_account',
  failure: 'failure',
  episode: 'episode',
  leaveReason: 'leave_reason',
  payment: 'payment',
  currency: 'currency',
  coins: 'coins',
  paymentMethod: 'payment_method',
  giftId: 'gift_id',
  giftPrice: 'gift_price',
  giftCount: 'gift_count',
  priceKind: 'price_kind',
  roomId: 'room_id',
  receiverCount: 'receiver_count',
  unlockKind: 'unlock_kind',
  price: 'price',
  calleeId: 'callee_id',
  callFailure: 'call_failure',
  endReason: 'end_reason',
});

export const eventNames = textTable({
  start: 'start',
  pageView: 'page_view',
  offerShown: 'offer_shown',
  bannerTap: 'banner_tap',
  greeting: 'greeting',
  roomControl: 'room_control',
  chatOpened: 'chat_opened',
  messageSent: 'message_sent',
  follow: 'follow',
  searchResults: 'search_results',
  searchResultTap: 'search_result_tap',
  feedLayout: 'feed_layout',
  settingSwitch: 'setting_switch',
  background: 'background',
});

/**
 * A flow spans several steps under one run, unlike a single event. A `visit` is opened, may play,
 * and is finished by `Visits.leave`.
 */
export const flowNames = textTable({
  signIn: 'sign_in',
  visit: 'visit',
  purchase: 'purchase',
  gift: 'gift',
  unlock: 'unlock',
  call: 'call',
  share: 'share',
  publishing: 'publishing',
});

/**
 * A visit passes through `open`, `play` and `leave` in this order, but may skip some. Content that
 * never played goes straight to `leave`, and content that the person turned to later has no
 * `open`, because `openVisit` reports that step and `Visits` does not.
 */
export const stageNames = textTable({
  start: 'start',
  open: 'open',
  play: 'play',
  paymentPage: 'payment_page',
  connect: 'connect',
  uploaded: 'uploaded',
  create: 'create',
  end: 'end',
  leave: 'leave',
});

/**
 * A visit finishes with `success` whatever ended it; the cause is in its `leaveReason`.
 */
export const resultNames = textTable({ success: 'success', failure: 'failure', cancelled: 'cancelled' });

export const diagnosticNames = textTable({
  request: 'request',
  call: 'call',
  realtime: 'realtime',
  playback: 'playback',
  invalidEvent: 'invalid_event',
});

/** Keys that every record has. */
export const recordKeys = textTable({
  /** The id of the record, by which a repeated one is counted once. */
  id: 'id',
  time: 'time',
  count: 'count',
  launchId: 'launch_id',
  currentPage: 'current_page',
  pageBefore: 'page_before',
  appTag: 'app_tag',
  userId: 'user_id',
  network: 'network',
  deviceId: 'device_id',
  version: 'version',
  build: 'build',
  platform: 'platform',
  system: 'system',
  model: 'model',
  channel: 'channel',
  handoff: 'handoff',
});

/** Keys of a record beside the fields of its event. */
export const reportKeys = textTable({
  name: 'event',
  tag: 'tag',
  runKey: 'run_key',
  stage: 'stage',
  order: 'order',
  result: 'result',
  diagnostic: 'diagnostic',
  message: 'message',
  origin: 'origin',
  code: 'code',
});

/**
 * Values, not keys: `currency` here is the text `CNY`, while `fieldKeys.currency` is the key of a
 * field. `turnTo` ends the other visits with `turnedOn`, and `release` ends the remaining ones
 * with `screenClosed`.
 */
export const recordTexts = textTable({
  eventTag: 'event',
  runTag: 'flow',
  handoffWorks: 'direct',
  handoffFailed: 'fallback',
  /** Content that followed other content on the same screen. */
  fromNeighbour: 'neighbour',
  screenClosed: 'close',
  turnedOn: 'next',
  shareScene: 'share_sheet',
  callScene: 'private_call',
  noFailure: 'not_started',
  currency: 'CNY',
});

export const clientTexts = textTable({
  prefix: 'Mobile',
  product: 'porchlight',
  android: 'android',
  unknown: 'unknown',
});

export const shellWire = textTable({
  method: 'method',
  setChannel: 'setChannel',
  arguments: 'arguments',
  channel: 'channel',
});

/**
 * Spells its keys in camel case: `deviceId` here, but `device_id` in `recordKeys`. The two tables
 * cannot share an entry.
 */
export const deviceReportWire = textTable({
  path: 'device/report',
  packages: 'packages',
  deviceId: 'deviceId',
  platform: 'platform',
  repeated: 'repeated',
  android: 'android',
});
