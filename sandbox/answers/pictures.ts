import { pictureWire as wire } from '#screens/creation/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Person } from '../world/people.ts';

interface Picture {
  readonly id: number;
  readonly url: string;
}

const OFFERED_AT_ONCE = 10;
/** Ids of people's own pictures begin here, those of the offered ones below. */
const FIRST_OWN_ID = 1000;
const MOST_OWN = 10;

/** The pictures that people can show themselves with. */
export const pictureAnswers: AnswersOf = ({ world: { people }, storage }) => {
  const offered = people.all.slice(0, 60).map(({ avatarUrl: url }, id): Picture => ({ id, url }));
  const own = new Map<Person, Picture[]>();
  let lastId = FIRST_OWN_ID;
  let next = 0;

  const ownOf = (person: Person) => {
    const pictures = own.get(person) ?? [{ id: lastId++, url: person.avatarUrl }];
    own.set(person, pictures);
    return pictures;
  };

  return {
    [wire.presetsPath]() {
      const from = next;
      next = (next + OFFERED_AT_ONCE) % offered.length;
      return offered.slice(from, from + OFFERED_AT_ONCE);
    },

    [wire.ownPath]: ({ person }) => ownOf(person),

    [wire.addPath]({ params, person }) {
      const url = params.text(wire.url);
      const pictures = ownOf(person);
      if (!storage.holds(url, person)) throw refuse(404, '照片没有上传成功，请重试');
      if (pictures.some((picture) => picture.url === url)) return;
      if (pictures.length >= MOST_OWN) throw refuse(20300, '照片已经存满了');
      pictures.push({ id: lastId++, url });
    },

    [wire.deletePath]({ params, person }) {
      own.set(
        person,
        ownOf(person).filter(({ id }) => id !== params.int(wire.id)),
      );
    },

    [wire.usePath]({ params, person }) {
      const picture = [...offered, ...ownOf(person)].find(({ id }) => id === params.int(wire.id));
      if (!picture) throw refuse(404, '找不到这张照片');
      person.avatarUrl = picture.url;
    },
  };
};
