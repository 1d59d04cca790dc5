/*
 * Answers the viewers of series: the list, one series with its clips, a single clip with its
 * prices, purchases and likes. One `SeriesAudience`, created with the answers, is asked about
 * plays, likes and purchases. `accessTo` adds membership to what it says about access, and clip
 * lists, video addresses and prices all rely on that, so they agree on what is locked. Clips are
 * looked up among the shown ones, so a waiting clip can be neither opened, bought nor liked.
 */
import { SeriesStatus } from '#data/posts/series.ts';
import { seriesClipWire as clip, handoverWire as summary } from '#data/posts/wire.ts';
import { WHOLE_SERIES, seriesViewWire as wire } from '#screens/series/wire.ts';
import { type AnswersOf, pageJson } from '../gateway/answers.ts';
import type { Params } from '../gateway/params.ts';
import { refuse } from '../gateway/refusal.ts';
import { webPageUrl } from '../web_pages/addresses.ts';
import type { Person } from '../world/people.ts';
import type { Series, SeriesClip } from '../world/series.ts';
import { SeriesAudience } from '../world/series_audience.ts';
import type { World } from '../world/world.ts';
import { isMember, profileJson } from './profile_json.ts';

/**
 * The number of clips from which a series counts as finished.
 */
const FINISHED_AT = 5;
const tags = ['治愈', '都市', '悬疑', '家常菜', '在路上', '猫'];

/** A series as an entry of the series lists. */
export const seriesSummaryJson =
  ({ accounts }: World, viewer: Person) =>
  (one: Series) => {
    // The id must be numeric, because it picks the two tags: id 5 gives the indexes 5 and 1. A
    // distance of 2 in a list of six keeps the two different.
    const number = Number(one.id);
    // Only people from the start have a clip at which they stopped. For other viewers the last
    // clip is sent as false.
    const stoppedAt = accounts.isSeeded(viewer) ? one.seed?.stoppedAt : undefined;
    return {
      [summary.id]: one.id,
      [summary.coverUrl]: one.coverUrl,
      [summary.title]: one.title,
      [summary.description]: one.description,
      [summary.cornerLabel]: one.clips.length >= FINISHED_AT ? '完结' : null,
      [summary.tags]: [tags[number % tags.length], tags[(number + 2) % tags.length]],
      [summary.lastClip]: stoppedAt !== undefined && lastClipJson(one, stoppedAt),
    };
  };

/**
 * Gives undefined if the series has no clip at this index. Positions count from 1, so index 2
 * becomes position 3.
 */
function lastClipJson({ clips }: Series, at: number) {
  const clip = clips[at];
  return (
    clip && {
      [summary.id]: clip.id,
      [summary.position]: at + 1,
      [summary.seconds]: clip.seconds,
      [summary.url]: clip.url,
      [summary.caption]: clip.title,
    }
  );
}

export const seriesViewingAnswers: AnswersOf = ({ world, deployment, switches }) => {
  const { series } = world;
  const audience = new SeriesAudience();

  const seriesOf = (params: Params): Series => {
    const found = series.all.find(({ id }) => id === params.text(wire.seriesId));
    if (!found) throw refuse(404, '这部合集已经不在了');
    return found;
  };
  const clipOf = (one: Series, id: number): SeriesClip => {
    const found = series.shownClips(one).find((shown) => shown.id === id);
    if (!found) throw refuse(404, '这一集已经不在了');
    return found;
  };

  const accessTo = (one: Series, shown: SeriesClip, person: Person) => {
    const access = audience.accessTo(one, shown, person);
    // Membership changes `unlocked` alone. `free` and `limited` stay as the audience reports them,
    // so a member still sees how a clip is offered to others.
    return { ...access, unlocked: access.unlocked || isMember(person) };
  };
  const accessJson = (one: Series, shown: SeriesClip, person: Person) => {
    const { free, limited, unlocked } = accessTo(one, shown, person);
    return { [clip.free]: free, [clip.limited]: limited, [clip.unlocked]: unlocked };
  };

  /** The price of all clips at once, unless those that are still locked cost no more one by one. */
  const wholePriceOf = (one: Series, person: Person) => {
    // Members have nothing locked, so their sum is 0 and no whole price is offered.
    const locked = series.shownClips(one).filter((each) => !accessTo(one, each, person).unlocked);
    // The stored prices are compared, and `presentPrice` is applied only to the result. With a
    // whole price of 200 and clips at 50, five locked clips cost 250 and the offer stands; four
    // cost exactly 200 and it is null.
    return one.wholePrice < locked.length * one.clipPrice ? switches.presentPrice(one.wholePrice) : null;
  };

  // A locked clip is still answered, with its title and prices, but with null in place of the
  // video's address.
  const postJson = (one: Series, shown: SeriesClip, person: Person) => {
    const { unlocked } = accessTo(one, shown, person);
    return {
      [clip.clipId]: shown.id,
      [clip.title]: shown.title,
      [clip.author]: profileJson(world, one.owner, person),
      [clip.liked]: audience.likesOf(shown).has(person),
      [clip.likeCount]: audience.likeCountOf(shown),
      [clip.videoUrl]: unlocked ? shown.url : null,
      [clip.clipPrice]: switches.presentPrice(one.clipPrice),
      [clip.wholePrice]: wholePriceOf(one, person),
      [clip.offerUrl]: webPageUrl(deployment, 'vip'),
    };
  };

  return {
    [wire.listPath]: ({ params, person }) =>
      pageJson(
        params,
        series.all.filter((one) => series.shownClips(one).length > 0),
        seriesSummaryJson(world, person),
      ),

    [wire.detailPath]({ params, person }) {
      const one = seriesOf(params);
      // Numbers, play count and status are based on the shown clips, so a waiting clip leaves no
      // gap in the numbering.
      const clips = series.shownClips(one);
      return {
        [clip.id]: one.id,
        [clip.title]: one.title,
        [clip.status]: clips.length >= FINISHED_AT ? SeriesStatus.finished : SeriesStatus.ongoing,
        [clip.playCount]: clips.reduce((sum, each) => sum + audience.playsOf(each), 0),
        [clip.clips]: clips.map((each, at) => ({
          ...accessJson(one, each, person),
          [clip.clipId]: each.id,
          [clip.number]: at + 1,
          [clip.title]: each.title,
          [clip.coverUrl]: each.coverUrl,
          [clip.seconds]: each.seconds,
          [clip.playCount]: audience.playsOf(each),
        })),
      };
    },

    [wire.clipPath]({ params, person }) {
      const one = seriesOf(params);
      const shown = clipOf(one, params.int(wire.clipId));
      // Counted for each request that finds its clip, whether or not the clip is unlocked for this
      // person.
      audience.play(shown);
      return postJson(one, shown, person);
    },

    [wire.buyPath]({ params, person }) {
      const one = seriesOf(params);
      const clipId = params.int(wire.clipId);
      // `WHOLE_SERIES` takes the place of a clip id. `shown` is then undefined, and both the price
      // and the thing bought fall back to the series.
      const shown = clipId === WHOLE_SERIES ? undefined : clipOf(one, clipId);
      const price = switches.presentPrice(shown ? one.clipPrice : one.wholePrice);
      if (!audience.buy(shown ?? one, price, person)) throw refuse(19009, '余额不足');
    },

    [wire.likePath]({ params, person }) {
      const likes = audience.likesOf(clipOf(seriesOf(params), params.int(wire.clipId)));
      // The flag carries the wanted state and does not toggle, so sending the same call twice
      // leaves the likes as they are.
      if (params.flag(wire.liked)) likes.add(person);
      else likes.delete(person);
    },

    // A list with the first room, or an empty one if there are no rooms.
    [wire.roomPath]: () => ({
      [wire.rooms]: world.rooms.all.slice(0, 1).map(({ id }) => ({ [wire.roomId]: id })),
    }),
  };
};
