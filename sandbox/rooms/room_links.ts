/*
 * Chooses the edge pictures and links of a room from fixed lists by the room's position in the
 * world, so the choice stays the same while the order of rooms does.
 */
import { roomDetailWire as wire } from '#data/rooms/wire.ts';
import type { Sandbox } from '../sandbox.ts';
import { webPageUrl } from '../web_pages/addresses.ts';
import type { PhotoName } from '../world/media_library.ts';
import type { Room } from '../world/rooms.ts';

const promos: readonly [picture: PhotoName, page: string][] = [
  ['lotus', 'activity'],
  ['moon_bridge', 'riddles'],
  ['lantern_alley', 'gift_guide'],
  ['fireworks', 'vip'],
  ['ferris_wheel', 'level'],
];
const tools: readonly [icon: string, page: string][] = [
  ['kite', 'activity'],
  ['mooncake', 'shop'],
  ['star', 'level'],
];

/** The number of pictures at a room's left edge and of links at its right edge. */
const counts: readonly [promos: number, tools: number][] = [
  [2, 1],
  [1, 2],
  [3, 0],
  [0, 0],
  [0, 3],
];

/** The pictures and links at the edges of a room, which differ between rooms. */
export function roomLinksJson({ world, deployment }: Pick<Sandbox, 'world' | 'deployment'>, room: Room) {
  // A room outside the list has index -1 and is treated like the first.
  const at = Math.max(0, world.rooms.all.indexOf(room));
  const [promoCount, toolCount] = counts[at % counts.length]!;
  // Takes items from the room's position on and wraps around: index 4 asks for three tools and
  // gets mooncake, star, kite.
  const some = <T>(items: readonly T[], count: number) =>
    Array.from({ length: count }, (_, more) => items[(at + more) % items.length]!);
  // A tool's number is its place in `tools`, not on screen, so star keeps 3.
  return {
    [wire.promoEntries]: some(promos, promoCount).map(([picture, page]) => ({
      [wire.id]: picture,
      [wire.iconUrl]: world.media.photo(picture).url,
      [wire.link]: webPageUrl(deployment, page),
    })),
    [wire.toolEntries]: some(tools, toolCount).map(([icon, page]) => ({
      [wire.number]: tools.findIndex(([name]) => name === icon) + 1,
      [wire.iconUrl]: world.media.giftUrl(icon),
      [wire.link]: webPageUrl(deployment, page),
    })),
  };
}
