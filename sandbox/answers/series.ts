/*
 * Lets people create and edit their own series and the clips in them. Handlers for one series find
 * it through `ownOf`, which searches only the caller's series, so the id of somebody else's gives
 * 404 just like an unknown one. Clips are either shown or waiting; the two groups are listed by
 * separate calls, and only shown clips have a number. A video must be in storage before a clip can
 * be made from it.
 */
import { clipWire, handoverWire as itemWire } from '#data/posts/wire.ts';
import { transferRequests } from '#media/transfers/wire.ts';
import { seriesWire as wire } from '#screens/creation/wire.ts';
import { type AnswersOf, pageJson } from '../gateway/answers.ts';
import type { Params } from '../gateway/params.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Person } from '../world/people.ts';
import type { Series, SeriesClip } from '../world/series.ts';

export const seriesAnswers: AnswersOf = ({ world: { series }, storage }) => {
  const ownOf = (person: Person, params: Params) => {
    const found = series.by(person).find(({ id }) => id === params.text(wire.seriesId));
    if (!found) throw refuse(404, '找不到这部作品');
    return found;
  };
  // Searches shown and waiting clips alike, so a clip can be renamed while it is still waiting.
  const clipOf = ({ clips }: Series, params: Params) => {
    const found = clips.find(({ id }) => id === params.int(wire.clipId));
    if (!found) throw refuse(404, '找不到这个片段');
    return found;
  };
  // Used for creating and updating alike. An update replaces all of these fields, so leaving out
  // the description clears the old one.
  const valuesOf = (params: Params) => ({
    coverUrl: params.text(wire.coverUrl),
    title: params.text(wire.title),
    description: params.optionalText(wire.description) ?? '',
    wholePrice: params.int(wire.wholePrice),
    clipPrice: params.int(wire.clipPrice),
    freeClips: params.int(wire.freeClips),
  });
  const seriesJson = (one: Series) => ({
    [itemWire.id]: one.id,
    [itemWire.coverUrl]: one.coverUrl,
    [itemWire.title]: one.title,
    [itemWire.description]: one.description,
    [itemWire.clipCount]: series.shownClips(one).length,
    [itemWire.waitingClips]: series.waitingClips(one).length,
    [itemWire.wholePrice]: one.wholePrice,
    [itemWire.clipPrice]: one.clipPrice,
    [itemWire.freeClips]: one.freeClips,
  });

  return {
    [wire.ownPath]: ({ params, person }) => pageJson(params, series.by(person), seriesJson),

    [wire.createAllowedPath]: ({ person }) => ({ [wire.allowed]: person.level > 0 }),

    [wire.createPath]: ({ params, person }) => seriesJson(series.create(person, valuesOf(params))),

    [wire.updatePath]({ params, person }) {
      // Changes the series in place. The values contain neither id nor clips, so both survive an
      // update.
      Object.assign(ownOf(person, params), valuesOf(params));
    },

    [transferRequests.clipsPath]: ({ params, person }) =>
      pageJson(params, series.shownClips(ownOf(person, params)), (clip, at) => clipJson(clip, at + 1)),

    [wire.orderPath]({ params, person }) {
      const own = ownOf(person, params);
      // Maps media keys to the wanted positions, counted from 0 among the shown clips.
      const places: Record<string, number> = JSON.parse(params.text(wire.places));
      const shown = series.shownClips(own);
      const moved = shown.filter(({ mediaKey }) => mediaKey in places);
      // Clips without a wanted position keep their order and fill the remaining places.
      const order = shown.filter((clip) => !moved.includes(clip));
      // The lowest position must go in first: a later insertion then shifts only what comes after
      // it, and clips already placed stay where they are.
      moved.sort((a, b) => places[a.mediaKey]! - places[b.mediaKey]!);
      // Take A, B, C, D with D wanted at 0 and A at 2. The order starts as B, C, becomes D, B, C
      // and ends as D, B, A, C.
      for (const clip of moved) order.splice(places[clip.mediaKey]!, 0, clip);
      // Waiting clips took no part in the ordering. They are added at the end, since the
      // assignment would otherwise drop them.
      own.clips = [...order, ...series.waitingClips(own)];
    },

    [wire.deleteClipPath]({ params, person }) {
      const own = ownOf(person, params);
      // An unknown clip id removes nothing, and the call still succeeds.
      own.clips = own.clips.filter(({ id }) => id !== params.int(wire.clipId));
    },

    [wire.renameClipPath]({ params, person }) {
      clipOf(ownOf(person, params), params).title = params.text(wire.title);
    },

    [transferRequests.waitingPath]: ({ params, person }) => ({
      [transferRequests.clips]: series
        .waitingClips(ownOf(person, params))
        .map((clip) => clipJson(clip, null)),
    }),

    [transferRequests.createPath]({ params, person }) {
      const mediaKey = params.text(transferRequests.videoKey);
      const video = storage.find(mediaKey);
      if (!video) throw refuse(404, '视频没有上传成功，请重试');
      series.addClip(ownOf(person, params), {
        mediaKey,
        url: video.url,
        title: params.optionalText(transferRequests.title) ?? '',
        coverUrl: params.text(transferRequests.coverUrl),
        seconds: params.int(transferRequests.seconds),
      });
    },
  };
};

/**
 * Callers pass null for a waiting clip, and `playable` follows from that. Shown clips are numbered
 * from 1.
 */
function clipJson({ id, mediaKey, title, coverUrl, seconds }: SeriesClip, number: number | null) {
  return {
    [clipWire.id]: id,
    [clipWire.mediaKey]: mediaKey,
    [clipWire.title]: title,
    [clipWire.coverUrl]: coverUrl,
    [clipWire.number]: number,
    [clipWire.seconds]: seconds,
    [clipWire.playable]: number !== null,
  };
}
