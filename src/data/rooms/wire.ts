import { textTable } from '#core/text_table.ts';

/** What people do in a room, each with the person in the same map. */
export const roomMessageWire = textTable({
  lineId: 'line',
  text: 'text',
  /** Stands in place of a person's id in messages of the service itself. */
  officialId: '0',
  noticeId: '1',
  linkStart: '[[',
  linkEnd: ']]',
  targetId: 'to',
  targetName: 'toName',
  targetMasked: 'toMasked',
  targetSkinId: 'toSkin',

  giftId: 'gift',
  giftName: 'giftName',
  giftKind: 'giftKind',
  giftCount: 'count',
  receiverId: 'receiver',
  note: 'note',
  runId: 'run',
});

/** The names of a room's events, in the order in which reports number them. */
export const roomEventWire = textTable({
  taskProgress: 'task_progress',
  countdown: 'countdown',
  notice: 'notice',
  banner: 'banner',
  activitiesChanged: 'activities_changed',
  activities: 'activities',
  callOffer: 'call_offer',
  removal: 'removal',
});

/** The names of the events of contests between hosts and of challenges. */
export const roomContestEventWire = textTable({
  started: 'call_started',
  tally: 'call_tally',
  outcome: 'call_outcome',
  status: 'call_status',
  closed: 'call_closed',
  ended: 'call_ended',
  splitStarted: 'call_split_started',
  splitUpdated: 'call_split_updated',
  splitResult: 'call_split_result',
  splitEnded: 'call_split_ended',
});

/** Events whose payload is one whole record. */
export const roomRecordEventWire = textTable({ giftRun: 'gift_run', claimable: 'claimable_item' });

/** The payloads of a room's events. */
export const roomEventPayloadWire = textTable({
  itemId: 'itemId',
  opensAt: 'opensAt',

  userId: 'userId',
  notice: 'notice',
  message: 'message',

  running: 'running',
  value: 'value',
  endsAt: 'endsAt',
  calleeId: 'calleeId',
  price: 'price',
  state: 'state',
});

/** A contest between two hosts, and its changes. */
export const roomContestWire = textTable({
  contest: 'call',
  id: 'id',
  peerId: 'peerId',
  startsAt: 'startsAt',
  turnsAt: 'turnsAt',
  endsAt: 'endsAt',
  ownGivers: 'ownGivers',
  peerGivers: 'peerGivers',
  ownScore: 'ownScore',
  peerScore: 'peerScore',
  outcome: 'outcome',
  needed: 'needed',
  given: 'given',
  keepsLayout: 'keepsLayout',
  nextId: 'nextId',
  reason: 'reason',
  title: 'title',
  lines: 'lines',
});

/** An opponent that the people of a room drive away with gifts. */
export const roomChallengeWire = textTable({
  challenge: 'challenge',
  id: 'id',
  kind: 'kind',
  level: 'level',
  opponentId: 'opponentId',
  startedAt: 'startedAt',
  total: 'total',
  interval: 'interval',
  left: 'left',
  strength: 'strength',
  helpers: 'helpers',
  givers: 'givers',
  result: 'result',
  movieUrl: 'movieUrl',
  avatarUrl: 'avatarUrl',
  pictureUrl: 'pictureUrl',
});

/** A live room in a list, with its host's profile in the same map. */
export const feedEntryWire = textTable({
  roomId: 'roomId',
  kind: 'roomKind',
  audienceCount: 'audienceCount',
  coverUrl: 'coverUrl',
  category: 'category',
  categoryIndex: 'categoryIndex',
  inContest: 'inCall',
  hasBoxes: 'hasBoxes',
  topicId: 'topicId',
  topicName: 'topicName',
  title: 'title',
  tagged: 'tagged',
});

/** The small lists that belong to a room. */
export const roomListWire = textTable({
  finder: 'finder',
  thing: 'thing',
  count: 'count',
  user: 'user',
  place: 'place',
  score: 'score',
  mode: 'mode',
});

/** The gateway's details of a live room, sent when it is opened. */
export const roomDetailWire = textTable({
  roomId: 'roomId',
  host: 'serverHost',
  port: 'serverPort',
  boxes: 'boxes',
  promoEntries: 'promoEntries',
  toolEntries: 'toolEntries',
  qrText: 'qrText',
  coverUrl: 'coverUrl',
  fans: 'fans',

  id: 'id',
  title: 'title',
  opensAt: 'opensAt',
  count: 'count',
  coins: 'coins',
  number: 'number',
  iconUrl: 'iconUrl',
  link: 'link',
  label: 'label',
  tier: 'tier',
  levels: 'levels',

  lines: 'lines',
  effectsOff: 'effectsOff',
  chatOff: 'chatOff',

  callOffer: 'callOffer',
  calleeId: 'calleeId',
  price: 'price',
});
