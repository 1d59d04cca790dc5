/*
 * Keeps each person's own profile pictures in memory, plays through their review, and offers
 * presets made from the avatars of the first 60 people. A status is not stored but worked out from
 * the clock, so an upload becomes usable without a timer. The handlers for own pictures reach them
 * through `ownOf`, which creates the list on first access.
 */
import { pictureWire as wire } from '#screens/creation/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Person } from '../world/people.ts';

interface Picture {
  readonly id: number;
  readonly url: string;
}

interface OwnPicture extends Picture {
  /** The end of the review. */
  readonly reviewedAt: number;
  readonly refused: boolean;
}

const OFFERED_AT_ONCE = 10;
const MAX_OWN_PICTURES = 10;
const REVIEW_MS = 20_000;
const FIRST_REVIEW_MS = 180_000;

/**
 * Gives 0 while the end of the review lies ahead, then 4 for a refused picture and 1 for an
 * accepted one. A refusal therefore shows only once the review is over.
 */
const statusOf = ({ reviewedAt, refused }: OwnPicture) => {
  if (reviewedAt > Date.now()) return 0;
  return refused ? 4 : 1;
};

/** Profile pictures: presets and the person's own. */
export const pictureAnswers: AnswersOf = ({ world: { accounts, people, media }, storage }) => {
  // A preset's id is its position here, while own pictures are counted separately from 0. An id
  // means something only together with the list it comes from.
  const offered = people.all.slice(0, 60).map(({ avatarUrl: url }, id): Picture => ({ id, url }));
  const own = new Map<Person, OwnPicture[]>();
  let lastId = 0;
  let next = 0;

  const newPicture = (url: string, reviewMs = 0, refused = false): OwnPicture => ({
    id: lastId++,
    url,
    reviewedAt: Date.now() + reviewMs,
    refused,
  });

  /** People from the start also have a refused picture and one under review. */
  const ownOf = (person: Person) => {
    const known = own.get(person);
    if (known) return known;
    // The current avatar is the first own picture. Its review lasts 0 ms, so it is usable at once.
    const pictures = [newPicture(person.avatarUrl)];
    if (accounts.isSeeded(person)) {
      pictures.push(newPicture(media.photo('city_night').url, 0, true));
      pictures.push(newPicture(media.photo('lake_dusk').url, FIRST_REVIEW_MS));
    }
    own.set(person, pictures);
    return pictures;
  };

  return {
    [wire.presetsPath]() {
      const from = next;
      // With 60 presets the pages start at 0, 10 and so on up to 50, then at 0 again. All callers
      // share this position.
      next = (next + OFFERED_AT_ONCE) % offered.length;
      return offered.slice(from, from + OFFERED_AT_ONCE);
    },

    [wire.ownPath]: ({ person }) =>
      ownOf(person).map((picture) => ({
        [wire.id]: picture.id,
        [wire.url]: picture.url,
        [wire.status]: statusOf(picture),
      })),

    [wire.addPath]({ params, person }) {
      const url = params.text(wire.url);
      const pictures = ownOf(person);
      if (!storage.holds(url, person)) throw refuse(404, '照片没有上传成功，请重试');
      // Tested before the limit, so adding a known picture again succeeds even when the list is
      // full.
      if (pictures.some((picture) => picture.url === url)) return;
      if (pictures.length >= MAX_OWN_PICTURES) throw refuse(20300, '照片已经存满了');
      pictures.push(newPicture(url, REVIEW_MS));
    },

    [wire.deletePath]({ params, person }) {
      // The list is stored even when it ends up empty, which keeps `ownOf` from building the
      // initial pictures again.
      own.set(
        person,
        ownOf(person).filter(({ id }) => id !== params.int(wire.id)),
      );
    },

    [wire.usePath]({ params, person }) {
      const isMeant = ({ id }: Picture) => id === params.int(wire.id);
      const isOwn = params.text(wire.list) === wire.ownList;
      // Stays undefined for a preset, so the review checks below apply to own pictures only.
      const ownPicture = isOwn ? ownOf(person).find(isMeant) : undefined;
      const picture = isOwn ? ownPicture : offered.find(isMeant);
      if (!picture) throw refuse(404, '找不到这张照片');
      if (ownPicture && statusOf(ownPicture) === 0) throw refuse(20301, '这张照片还在审核，通过后就能用');
      if (ownPicture && statusOf(ownPicture) === 4) throw refuse(20302, '这张照片没有通过审核，换一张吧');
      person.avatarUrl = picture.url;
    },
  };
};
