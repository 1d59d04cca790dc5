/*
 * Searches people, rooms, posts and series in memory, and recommends people to follow. A search is
 * for one tab: `found` filters the list of that tab and gives an empty page for the others, so the
 * answer has the same shape whichever tab is asked for. The entries are built by the JSON
 * functions of the other answers.
 */
import { profileWire } from '#data/people/wire.ts';
import { SearchTab } from '#screens/search/search_reply.ts';
import { searchRequests as wire } from '#screens/search/wire.ts';
import { type AnswersOf, pageOf } from '../gateway/answers.ts';
import { itemJson } from './items.ts';
import { roomJson, suggestedTo } from './people.ts';
import { profileJson } from './profile_json.ts';
import { seriesSummaryJson } from './series_viewing.ts';

/** Finds the items whose text contains the keyword, ignoring case. */
export const searchAnswers: AnswersOf = ({ world, rooms: liveRooms }) => ({
  [wire.path]({ params, person }) {
    const keyword = params.text(wire.keyword).toLowerCase();
    const tab = SearchTab.withCode(params.int(wire.kind));
    // One matching text is enough for an entry to be found. The keyword is already in lower case,
    // so only the texts are converted here.
    const found = <T>(wanted: SearchTab, all: readonly T[], words: (one: T) => readonly string[]) => {
      const matches =
        tab === wanted
          ? all.filter((one) => words(one).some((text) => text.toLowerCase().includes(keyword)))
          : [];
      // Paging comes after filtering, so cursor and size apply to the matches and not to the whole
      // list.
      return pageOf(matches, params.int(wire.cursor), params.int(wire.size));
    };
    const { people, rooms, posts, series } = world;
    const users = found(SearchTab.users, people.all, ({ id, name, signature }) => [id, name, signature]);
    const open = found(SearchTab.rooms, rooms.all, ({ title, category, host }) => [
      title,
      category,
      host.name,
    ]);
    const items = found(SearchTab.items, posts.all, ({ text, author }) => [text, author.name]);
    // A series with no shown clips has nothing to watch, so it is left out before the search.
    const watchable = series.all.filter((one) => series.shownClips(one).length > 0);
    const collections = found(SearchTab.collections, watchable, ({ title, owner }) => [title, owner.name]);
    // `followed` is set again after the spread because a number is sent here: 1 or 0 where the
    // profile has true, false or null.
    return {
      [wire.users]: users.items.map((user) => ({
        ...profileJson(world, user, person),
        [profileWire.followed]: Number(world.people.follows(person, user)),
      })),
      [wire.usersCursor]: users.next,
      [wire.rooms]: open.items.map(roomJson({ world, rooms: liveRooms }, person)),
      [wire.roomsCursor]: open.next,
      [wire.items]: items.items.map(itemJson(world, person)),
      [wire.itemsCursor]: items.next,
      [wire.collections]: collections.items.map(seriesSummaryJson(world, person)),
      [wire.collectionsCursor]: collections.next,
    };
  },

  [wire.recommendedPath]({ params, person }) {
    // Hosts come first in the suggestions, so cutting the list keeps them. With a count of 5 and
    // three hosts, two people without a room follow.
    return suggestedTo(world, person)
      .slice(0, params.int(wire.count))
      .map((other) => {
        const room = world.rooms.hostedBy(other);
        return {
          ...profileJson(world, other, person),
          [wire.hosting]: room !== undefined,
          [wire.roomId]: room?.id ?? null,
        };
      });
  },
});
