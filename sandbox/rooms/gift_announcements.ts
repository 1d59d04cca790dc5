/*
 * Listens to room events and turns a gift worth at least 280 coins into one banner message, which
 * is pushed separately to each signed-in person who is not the giver, the host or in the room's
 * audience. Smaller gifts, and gifts in rooms outside the world's list, are dropped early.
 */
import type { Emitter } from '#core/emitter.ts';
import { roomBannerWire as wire } from '#live_room/banners/wire.ts';
import { pushKinds } from '#realtime/pushed_messages.ts';
import { pushWire } from '#realtime/wire.ts';
import { isMember, shownNameOf } from '../answers/profile_json.ts';
import type { Sessions } from '../gateway/sessions.ts';
import type { Push } from '../switches.ts';
import type { World } from '../world/world.ts';

interface AnnouncementServices {
  readonly world: World;
  readonly sessions: Pick<Sessions, 'has'>;
  readonly pushes: Emitter<Push>;
}

/** The frame of the banner, by the gift's value in coins. */
const frames = [
  { from: 3000, frame: 2 },
  { from: 800, frame: 1 },
  { from: 280, frame: 3 },
];

const GIFT_TYPE = 10;

/** Announces large gifts to signed-in people outside the room. Returns the function that ends it. */
export function announceGifts({ world, sessions, pushes }: AnnouncementServices): () => void {
  return world.rooms.happened.listen((event) => {
    if (event.kind !== 'gift') return;
    const { room, person, gift, count } = event;
    if (!world.rooms.all.includes(room)) return; // a private call
    // The value is that of the whole batch, and `find` takes the first row that fits, so the rows
    // must stay in falling order: 9 gifts of 100 coins make 900, which misses 3000 and gets frame
    // 1.
    const frame = frames.find(({ from }) => gift.price * count >= from)?.frame;
    if (frame === undefined) return;
    const banner = {
      [wire.frame]: frame,
      [wire.roomId]: room.id,
      [wire.giverName]: shownNameOf(person),
      [wire.hostName]: shownNameOf(room.host),
      [wire.giftId]: gift.id,
      [wire.giftName]: gift.name,
      [wire.giftCount]: count,
      [wire.asksFirst]: frame === 2,
      [wire.level]: person.level > 35 ? 2 : isMember(person) ? 1 : 0,
      [wire.template]: `{${wire.giverName}}送给{${wire.hostName}}{g:${wire.giftName}}×{${wire.giftCount}}`,
    };
    // Built once per gift: the recipients share this object, so a listener that changed it would
    // change it for the others.
    const message = { [pushWire.kind]: pushKinds.notice, [wire.type]: GIFT_TYPE, [wire.data]: banner };
    for (const other of world.people.all) {
      const elsewhere = other !== person && !room.audience.has(other) && other !== room.host;
      if (elsewhere && sessions.has(other)) pushes.emit({ personId: other.id, message });
    }
  });
}
