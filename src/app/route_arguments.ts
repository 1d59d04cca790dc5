/*
 * Turns the untyped arguments of a route into typed properties for its page. Each reader passes
 * its input through decodeJsonMap and picks entries by the key constants of route_name.ts.
 * Required readings throw, optional ones give undefined, null or a default, and live objects are
 * only cast, so their type rests on the caller. The small helpers at the end hold the rules that
 * several readers share. No state is kept between calls.
 */
import {
  asIntOrNull,
  asTextOrNull,
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
  optionalInt,
  optionalText,
  readOrNull,
  requiredInt,
  requiredNumber,
  requiredText,
} from '#core/json.ts';
import type { PagedList } from '#core/paged_list.ts';
import { readCollectionSummary } from '#data/collection_summary.ts';
import { readEditableItem } from '#data/editable_item.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import { ItemGridKind, ItemOrigin, type LabeledItem } from '#data/labeled_item.ts';
import * as keys from '#data/route_name.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { RoomOpenMode } from '#live_room/room_open_mode.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';

/*
 * What each page is opened with, as the properties of its view; a reader has the name of its route. A needed
 * value that is missing or of another kind fails the page. Live objects are handed over as they are.
 */

export function liveRoom(args: unknown) {
  // The mode is looked up by its code: 2 gives grid, while a code that is not known, such as 9,
  // falls back to link.
  const map = decodeJsonMap(args);
  return {
    roomId: requiredText(map, keys.roomIdKey),
    entry: map[keys.roomEntryKey] as FeedEntry | undefined,
    mode: RoomOpenMode.withCode(map[keys.roomOpenModeKey], RoomOpenMode.link),
    visitKey: textOf(map, keys.visitKeyKey),
  };
}

/**
 * Nothing is required here. A senderId that is no whole number becomes 0 and a title that is no
 * text becomes undefined, while iconUrl stays null.
 */
export function senderMessages(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    senderId: asIntOrNull(map[keys.senderIdKey]) ?? 0,
    title: asTextOrNull(map[keys.titleKey]) ?? undefined,
    iconUrl: asTextOrNull(map[keys.iconUrlKey]),
  };
}

export const chat = (args: unknown) => ({
  peerId: requiredText(decodeJsonMap(args), keys.peerIdKey),
});

/**
 * The picture must arrive as a File object; a name in text, such as 'a.png', makes requiredFile
 * throw.
 */
export function imageCrop(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    file: requiredFile(map, keys.fileKey),
    ratio: requiredNumber(map, keys.ratioKey),
    title: textOf(map, keys.titleKey),
  };
}

/** A series that cannot be read is as good as none: the page makes a new one. */
export const itemEditor = (args: unknown) => ({
  item: readOrNull(() => readEditableItem(decodeJsonMap(args)[keys.editedSeriesKey])),
});

export function clipPlayer(args: unknown) {
  const map = decodeJsonMap(args);
  // An absent summary, undefined or null, skips the reader. One that is present but makes
  // readCollectionSummary throw fails the page, because no readOrNull surrounds it as in
  // itemEditor.
  const summary = map[keys.seriesSummaryKey];
  return {
    seriesId: requiredText(map, keys.seriesIdKey),
    firstNumber: optionalInt(map, keys.clipNumberKey) ?? undefined,
    summary: summary == null ? undefined : readCollectionSummary(summary),
    visitKey: textOf(map, keys.visitKeyKey),
  };
}

/**
 * A missing freeClips throws instead of counting as 0, unlike the coins of topUp.
 */
export function clipCollection(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    seriesId: requiredText(map, keys.seriesIdKey),
    freeClips: requiredInt(map, keys.freeClipsKey),
  };
}

export function videoCover(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    file: requiredFile(map, keys.fileKey),
    durationSeconds: requiredInt(map, keys.durationKey),
  };
}

/** The page gives its clip back to the series that it is for, and needs no more of it. */
export function clipCreation(args: unknown) {
  // Called only for its error when the id is missing; the text it returns is dropped.
  requiredText(decodeJsonMap(args), keys.seriesIdKey);
  return {};
}

export function transfers(args: unknown) {
  // The cast checks nothing at run time. The test below asks only whether a manager was given.
  const manager = decodeJsonMap(args)[keys.transferManagerKey] as TransferManager | undefined;
  if (manager) return { manager };
  throw new JsonReadError(`${keys.transferManagerKey}: expected whose uploads to show`);
}

/** Whatever is no whole number counts as none. */
export const topUp = (args: unknown) => ({
  requiredAmount: asIntOrNull(decodeJsonMap(args)[keys.topUpCoinsKey]) ?? 0,
});

/**
 * The userId alone is enough to open the page; a profile that the caller already holds can come
 * along.
 */
export function userProfile(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    userId: requiredText(map, keys.userIdKey),
    profile: map[keys.profileKey] as UserProfile | undefined,
  };
}

/** The page keeps neither, but belongs to both. */
export function signatureEdit(args: unknown) {
  const map = decodeJsonMap(args);
  requiredText(map, keys.userIdKey);
  requiredText(map, keys.signatureKey);
  return {};
}

/**
 * Opens even when args is undefined; the kind is then `all`.
 */
export function itemGrid(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    kind: ItemGridKind.withCode(map[keys.itemGridKindKey], ItemGridKind.all),
    categoryId: optionalInt(map, keys.categoryIdKey) ?? undefined,
    list: map[keys.itemListKey] as PagedList<LabeledItem> | undefined,
  };
}

/**
 * itemViewer spreads this result and then overwrites firstItemId with a required reading, so a
 * property added here reaches both pages. An origin whose code is not known counts as home.
 */
export function itemPager(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    origin: ItemOrigin.withCode(map[keys.itemOriginKey], ItemOrigin.home),
    list: map[keys.itemListKey] as PagedList<LabeledItem> | undefined,
    firstItemId: textOf(map, keys.firstItemIdKey),
    firstItem: map[keys.firstItemKey] as LabeledItem | undefined,
    visitKey: textOf(map, keys.visitKeyKey),
  };
}

/** The same page for one item, which must be named. */
export const itemViewer = (args: unknown) => ({
  ...itemPager(args),
  firstItemId: requiredText(decodeJsonMap(args), keys.firstItemIdKey),
});

export const help = (args: unknown) => ({
  subject: textOf(decodeJsonMap(args), keys.helpSubjectKey),
});

/**
 * The calleeId is read from itemIdKey, the same key under which `call` expects its callId.
 */
export function callRequest(args: unknown) {
  const map = decodeJsonMap(args);
  return { calleeId: requiredInt(map, keys.itemIdKey), entry: callEntryOf(map) };
}

/**
 * Both the whole number under itemIdKey and the runKey are required; the entry may be null.
 */
export function call(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    callId: requiredInt(map, keys.itemIdKey),
    entry: callEntryOf(map),
    runKey: requiredText(map, keys.callRunKey),
  };
}

export function webPage(args: unknown) {
  const address = decodeJsonMap(args)[keys.webPageAddressKey];
  // Only a parsed URL object passes. A well-formed address in text throws too, so parsing is up to
  // the caller.
  if (address instanceof URL) return { address };
  throw new JsonReadError(`${keys.webPageAddressKey}: expected an address`);
}

/**
 * Turns null into undefined, because default values of properties and parameters apply to
 * undefined only.
 */
const textOf = (map: JsonMap, key: string) => optionalText(map, key) ?? undefined;

/**
 * The reverse of textOf: an absent entry becomes null.
 */
const callEntryOf = (map: JsonMap) => (map[keys.callEntryKey] as CallEntryRecord | undefined) ?? null;

/**
 * The message names the key, so a failed page tells which argument was wrong.
 */
function requiredFile(map: JsonMap, key: string): File {
  const file = map[key];
  if (file instanceof File) return file;
  throw new JsonReadError(`${key}: expected a file`);
}
