import type { Member } from '#core/enumeration.ts';

/**
 * The number of each type in reports and logs, where a member appears as type and index. Other systems read these
 * numbers: they stay as they are, also when a type gets another name here.
 */
const numberedTypes: Record<string, number> = {
  MessageBodyKind: 1,
  InboxEntryKind: 3,
  ContentKind: 6,
  EntryKind: 7,
  RecordKind: 9,
  DecorationPlace: 10,
  DecorationReason: 11,
  EffectKind: 12,
  Gender: 15,
  GiftTier: 16,
  StorageVendor: 21,
  RouteName: 22,
  SettingKey: 24,
  GuideStep: 27,
  CatalogKind: 29,
  LabelledKind: 32,
  TrackField: 38,
  RequestKind: 39,
  RequestVariant: 40,
  DetailRecordKind: 55,
  BannerFrame: 59,
  RoomSlotKind: 61,
  RoomOutcomeKind: 64,
  ProfileSectionKind: 70,
  SearchTab: 75,
  TabCategory: 77,
  RoomMode: 83,
  RoomMessageKind: 86,
  PrefixedEventKind: 87,
  RoomEventKind: 88,
  MessagePanelMode: 89,
  RoomPollStatus: 90,
  ListChangeKind: 93,
};

const namedTypes: Record<string, string> = {
  ChatMessageStatus: 'ChatMessageStatus',
  CallPermissionError: 'RumaloCallPermissionCheckException',
  SpecialRouteError: '_SpecialRouteHandleError',
};

export function printedForm({ type, name, index }: Member): string {
  const number = numberedTypes[type];
  if (number !== undefined) return `TarvoEnumType${number}.__tarvoEnum${index}`;
  return `${namedTypes[type] ?? type}.${name}`;
}
