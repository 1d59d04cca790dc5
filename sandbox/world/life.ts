import { Scope } from '#core/scope.ts';
import { ACCOUNTS } from './accounts.ts';
import type { Person } from './people.ts';
import { seededRandom } from './random.ts';
import { replies } from './seeds/chats.ts';
import { roomLines, serviceLines } from './seeds/rooms.ts';
import type { World } from './world.ts';

/**
 * Makes people act by themselves until the returned scope is released: they talk and give gifts in rooms, go on to other
 * rooms, and answer private messages. Everybody is also invited to a fair. People who are `present` (signed in) do not
 * act.
 */
export function startLife(world: World, present: (person: Person) => boolean): Scope {
  const { people, rooms, chats } = world;
  const scope = new Scope();
  world.invitation = {
    title: '桂月灯会',
    pictureUrl: world.media.noticeUrl('lantern_fair'),
    page: 'activity',
  };
  const random = seededRandom(31);
  const oneOf = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)]!;

  const guests = people.all.slice(ACCOUNTS); // people with accounts must not find messages that they never wrote
  scope.every(700, () => {
    const guest = oneOf(guests);
    const room = oneOf(rooms.all.filter(({ audience }) => audience.has(guest)));
    if (!room || present(guest)) return;
    const chance = random();
    if (chance < 0.6) rooms.say(room, guest, oneOf(roomLines));
    else if (chance < 0.75)
      rooms.give(room, guest, oneOf(rooms.gifts.slice(0, 10)), 1 + Math.floor(random() * 3));
    else {
      // Whoever arrives has left another room, or all rooms would fill up. The first ones are the most popular.
      const next = rooms.all[Math.floor(random() ** 1.5 * rooms.all.length)]!;
      if (next.host === guest || next.audience.has(guest)) return;
      rooms.leave(room, guest);
      rooms.arrive(next, guest);
    }
  });

  let words = 0;
  scope.every(40_000, () => {
    const { text, page } = serviceLines[words++ % serviceLines.length]!;
    for (const room of rooms.all) {
      rooms.say(room, null, text, { link: page && new URL(`/web/${page}`, room.host.avatarUrl).href });
    }
  });

  /** A forbidden message, which the service removes again. */
  const advertise = (from: Person, to: Person) => {
    const message = chats.send(from, to, '点这里，每天轻松领一千金币');
    scope.after(10_000, () => chats.remove(message));
  };
  scope.own(
    chats.sent.listen(({ from, to }) => {
      if (present(to) || !present(from)) return;
      scope.after(1500 + random() * 2500, () => {
        chats.markRead(to, from);
        chats.send(to, from, oneOf(replies));
        if (random() < 0.2) scope.after(2000, () => advertise(to, from));
      });
    }),
  );
  return scope;
}
