import { textTable } from '#core/text_table.ts';

/** What the gateway is asked about a room. */
export const roomRequests = textTable({
  detailPath: 'rooms/detail',
  entryPath: 'rooms/entry',
  callOfferPath: 'rooms/call_offer',
  offerPath: 'rooms/offer_countdown',
  callPath: 'rooms/call',
  callRulesPath: 'rooms/call_rules',
  rankingPath: 'rooms/ranking',
  modesPath: 'rooms/modes',
  eventsPath: 'rooms/events',
  gamesPath: 'rooms/games',
  claimPath: 'rooms/claim',
  boxFindsPath: 'rooms/box_finds',
  menuPath: 'rooms/menu',
  roomId: 'roomId',
  hostId: 'hostId',
  callId: 'callId',
  itemId: 'itemId',
  rankingCategory: 'category',
  rankingPosition: 'position',
  rankingSize: 'size',

  offered: 'offered',
  seconds: 'seconds',
});

/** What a room's own server is asked. Who asks stands in the headers. */
export const roomServerWire = textTable({
  token: 'x-session',
  device: 'x-device-id',

  pollPath: 'poll',
  historyPath: 'history',
  leavePath: 'leave',
  talkPath: 'talk',

  room: 'room',
  /** How far the answers have been heard, for each kind of news. */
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

/** Why the room server does not take what somebody says. */
export const talkRefusals = textTable({
  muted: 'speaker_muted',
  signedOut: 'session_missing',
  sessionEnded: 'session_ended',
});

/** What a live stream says of its pictures. */
export const videoLayoutWire = textTable({
  split: 'split',
  width: 'width',
  height: 'height',
  first: 'main',
  second: 'guest',
  left: 'left',
  top: 'top',
});

/** Who has given most in a room, and where the signed-in person stands. */
export const rankingWire = textTable({
  ownPlace: 'ownPlace',
  ownScore: 'ownScore',
  ownText: 'ownText',
  items: 'items',
  next: 'next',
});

/** A small game on a web page. */
export const webEntryWire = textTable({
  title: 'title',
  imageUrl: 'imageUrl',
  width: 'width',
  height: 'height',
  link: 'link',
});

/** What is told to everybody in a room. */
export const roomNoticeWire = textTable({
  kind: 'kind',
  name: 'name',
  deed: 'deed',
  otherName: 'otherName',
  thing: 'thing',
  segments: 'segments',
  text: 'text',
  color: 'color',
});

/** The events that a room takes part in. */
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

/** Where a person came from to the page of what goes on, added to its address. */
export const activityLinkWire = textTable({
  hostId: 'host',
  roomId: 'room',
  from: 'from',
  summary: '1',
  event: '2',
});

/** What the host of a room does on request. */
export const hostMenuWire = textTable({
  entries: 'entries',
  wide: 'wide',
  pictureName: 'pictureName',
  id: 'id',
  name: 'name',
  kind: 'kind',
});
