/*
 * Defines the kinds of search results and turns a raw reply into one typed page per kind.
 * SearchState passes readSearchReply to the gateway call for each tab and then picks the page of
 * the kind it asked for. The order and codes of SearchTab therefore drive both the tabs on screen
 * and the requests.
 */
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { asIntOrNull, decodeJsonMap, optionalInt, readJsonList, requiredInt } from '#core/json.ts';
import { END_OF_LIST, type Page } from '#core/paged_list.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/people/user_profile.ts';
import { profileWire } from '#data/people/wire.ts';
import { type CollectionSummary, readCollectionSummary } from '#data/posts/collection_summary.ts';
import { type LabeledItem, readLabeledItemFromJson } from '#data/posts/labeled_item.ts';
import { type FeedEntry, readFeedEntry } from '#data/rooms/feed_entry.ts';
import { searchRequests as wire } from './wire.ts';

/** Kinds of results, in the order of the tabs. Reports use the name in `found`. */
export const SearchTab = enumeration('SearchTab', {
  users: { code: 1, found: 'user' },
  rooms: { code: 2, found: 'live' },
  items: { code: 3, found: 'replay' },
  collections: { code: 4, found: 'drama' },
});
/**
 * Shares its name with the constant above, so one import serves as both value and type.
 */
export type SearchTab = MemberOf<typeof SearchTab>;

/** One page of each list; lists that were not requested are empty. */
export interface SearchReply {
  readonly users: Page<UserProfile>;
  readonly rooms: Page<FeedEntry>;
  readonly items: Page<LabeledItem>;
  readonly collections: Page<CollectionSummary>;
}

/**
 * Throws when the users or rooms cursor is missing, which makes the whole load fail. The other two
 * cursors may be absent and then mean the end of the list. Bad lists are milder: "none" in place
 * of a list reads as empty, and a user whose id is the number 12 is dropped while its neighbours
 * stay.
 */
export function readSearchReply(value: unknown): SearchReply {
  const map = decodeJsonMap(value);
  return {
    users: {
      next: requiredInt(map, wire.usersCursor),
      items: readJsonList(map[wire.users], readFoundUser),
    },
    rooms: {
      next: requiredInt(map, wire.roomsCursor),
      items: readJsonList(map[wire.rooms], readFeedEntry),
    },
    items: {
      next: optionalInt(map, wire.itemsCursor) ?? END_OF_LIST,
      items: readJsonList(map[wire.items], readLabeledItemFromJson),
    },
    collections: {
      next: optionalInt(map, wire.collectionsCursor) ?? END_OF_LIST,
      items: readJsonList(map[wire.collections], readCollectionSummary),
    },
  };
}

/** Here alone the service says with a number whether the person is followed. */
function readFoundUser(value: unknown): UserProfile {
  // The number is replaced by a boolean under the same key before the common profile reader sees
  // it: 1 and 5 give true, while 0, -1, the text "1" and a missing value give false.
  const { [profileWire.followed]: followed, ...map } = decodeJsonMap(value);
  return readUserProfileFromMap({ ...map, [profileWire.followed]: (asIntOrNull(followed) ?? 0) >= 1 });
}
