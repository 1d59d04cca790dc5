import { textTable } from '#core/text_table.ts';

/** Request paths of the gateway for a room. */
export const roomRequests = textTable({
  detailPath: 'rooms/detail',
  entryPath: 'rooms/entry',
  callOfferPath: 'rooms/call_offer',
  offerPath: 'rooms/offer_countdown',
  contestPath: 'rooms/call',
  contestRulesPath: 'rooms/call_rules',
  rankingPath: 'rooms/ranking',
  podiumPath: 'rooms/top_givers',
  modesPath: 'rooms/modes',
  eventsPath: 'rooms/events',
  gamesPath: 'rooms/games',
  claimPath: 'rooms/claim',
  boxFindsPath: 'rooms/box_finds',
  menuPath: 'rooms/menu',
  roomId: 'roomId',
  hostId: 'hostId',
  contestId: 'callId',
  contestRules: 'rules',
  itemId: 'itemId',
  rankingCategory: 'category',
  offered: 'offered',
  seconds: 'seconds',
});

/** Requests to a room's own server. Credentials are in the headers. */
export const roomServerWire = textTable({
  token: 'x-session',
  device: 'x-device-id',

  pollPath: 'poll',
  historyPath: 'history',
  leavePath: 'leave',
  talkPath: 'talk',

  room: 'room',
  /** Cursors: the last update received of each kind. */
  since: 'since',
  lineCursor: 'lines_to',
  giftCursor: 'gifts_to',
  peopleCursor: 'people_to',
  eventCursor: 'events_to',
  spareCursor: 'spare',

  status: 'status',
  ok: 'ok',
  data: 'data',
  message: 'message',

  delay: 'delay',
  roomStatus: 'room_status',
  now: 'now',
  figures: 'figures',
  heat: 'heat',
  peakHeat: 'peak_heat',
  audienceCount: 'audience',
  hostProgress: 'host_progress',
  peakAudience: 'peak_audience',
  giverCount: 'givers',
  broadcast: 'broadcast',
  onAir: 'on_air',
  audience: 'people',
  arrivals: 'arrived',
  departures: 'left',
  lines: 'lines',
  gifts: 'gifts',
  events: 'events',

  speakerId: 'speaker',
  speakerMasked: 'speaker_masked',
  speakerSkinId: 'speaker_skin',
  text: 'text',
  answeredLine: 'answered_line',
  targetId: 'to',
  targetName: 'to_name',
  targetMasked: 'to_masked',
  targetSkinId: 'to_skin',
  scene: 'scene',
});

/** Reasons for which the room server refuses a text. */
export const talkRefusals = textTable({
  muted: 'speaker_muted',
  signedOut: 'session_missing',
  sessionEnded: 'session_ended',
});

/** Layout messages inside a live stream. */
export const videoLayoutWire = textTable({
  split: 'split',
  width: 'width',
  height: 'height',
  first: 'main',
  second: 'guest',
  left: 'left',
  top: 'top',
});

/** Rankings of a room's top givers, with the signed-in person's own place. */
export const rankingWire = textTable({
  ownPlace: 'ownPlace',
  ownScore: 'ownScore',
  ownText: 'ownText',
  page: 'page',
});

/** Small games in a room. */
export const webEntryWire = textTable({
  title: 'title',
  imageUrl: 'imageUrl',
  width: 'width',
  height: 'height',
  link: 'link',
});

/** Notices for everybody in a room. */
export const roomNoticeWire = textTable({
  kind: 'kind',
  name: 'name',
  action: 'action',
  otherName: 'otherName',
  thing: 'thing',
  segments: 'segments',
  text: 'text',
  color: 'color',
});

/** Events that a room takes part in. */
export const roomEventListWire = textTable({
  items: 'items',
  roomId: 'roomId',
  note: 'note',
  aims: 'aims',
  aimId: 'id',
  aimName: 'name',
  aimState: 'state',
  eventId: 'eventId',
  visible: 'visible',
  eventType: 'eventType',
  title: 'title',
  iconUrl: 'iconUrl',
  reached: 'reached',
  goal: 'goal',
  place: 'place',
  level: 'level',
  points: 'points',
});

/** Parameters added to the address of an activity's page. */
export const activityLinkWire = textTable({
  hostId: 'host',
  roomId: 'room',
  from: 'from',
  summary: '1',
  event: '2',
});

/** The host's menu. */
export const hostMenuWire = textTable({
  entries: 'entries',
  wide: 'wide',
  pictureName: 'pictureName',
  id: 'id',
  name: 'name',
  kind: 'kind',
});
