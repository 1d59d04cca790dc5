import { PhotoStatus } from '#data/profile_details.ts';
import { profileDetailsWire, profileWire as wire } from '#data/wire.ts';
import type { Person } from '../world/people.ts';
import type { World } from '../world/world.ts';

const lastPhotoStatuses = PhotoStatus.members;

export const isMember = (person: Person) => person.level > 30;

/** Colours for the name, or a frame too. */
export const nameDecorationOf = ({ level }: Person) => (level > 38 ? 2 : level > 35 ? 1 : null);

/** Most people have a low one. It climbs to 200 with the highest levels. */
export const gradeOf = ({ level }: Person) =>
  level < 28 ? level % 3 : Math.min(200, 3 + Math.round((level - 27) ** 2 * 1.4));

/** From 1 to 7. */
export const nobleRankOf = ({ level }: Person) => (level > 33 ? Math.min(7, level - 33) : null);

/** By its id in the catalogue, as is all that follows. */
export const badgeOf = ({ level }: Person) => (level > 25 ? 1 + (level % 3) : undefined);

export const frameOf = ({ level, masked }: Person) => (masked ? 1 : { 3: 1, 5: 2 }[level % 7]);

export const cardSkinOf = ({ level }: Person) => ({ 4: 1, 8: 2 })[level % 10];

/** Behind what they say in a room. */
export const bubbleOf = (person: Person) => (isMember(person) ? 1 + (person.level % 2) : null);

/** Who makes nothing has none, and no profile page that shows it. */
export function hostLevelOf({ posts, rooms }: World, person: Person): number {
  const room = rooms.hostedBy(person);
  return room ? 1 + Math.floor(room.coins / 1000) : Math.min(posts.by(person).length, 1);
}

export const wornJson = (person: Person) => ({
  [wire.avatarFrameId]: frameOf(person),
  [wire.badgeId]: badgeOf(person),
  [wire.bubbleId]: bubbleOf(person),
});

/** A person's profile as `viewer` gets to see it. Put other members beside it: `{ ...profileJson(…), id }`. */
export function profileJson(world: World, person: Person, viewer: Person) {
  const { people, posts, rooms, labels } = world;
  const made = posts.by(person);
  const likes = made.reduce((sum, { likedBy }) => sum + likedBy.size, 0);
  const room = rooms.hostedBy(person);
  const place = rooms.all.filter(({ coins }) => coins > (room?.coins ?? 0)).length;
  const monthPlace = rooms.all.filter(({ host }) => host.level > person.level).length;
  const rankingUrl = room && new URL('/web/activity', person.avatarUrl).href;
  return {
    [wire.userId]: person.id,
    [wire.aliasId]: person.aliasId,
    [wire.avatarUrl]: person.avatarUrl,
    [wire.displayName]: person.name,
    [wire.gender]: person.gender,
    [wire.birthday]: person.birthday,
    [wire.signature]: person.signature,
    [wire.location]: person.city,
    [wire.followed]: people.follows(viewer, person),
    [wire.followingCount]: people.followedBy(person).length,
    [wire.followerCount]: people.followersOf(person).length,
    [wire.likedCount]: likes,
    [wire.level]: person.level,
    [wire.grade]: gradeOf(person),
    [wire.hostLevel]: hostLevelOf(world, person),
    [wire.nobleId]: nobleRankOf(person),
    [wire.dayRank]: room && place + 1,
    [wire.dayRankUrl]: rankingUrl,
    [wire.monthRank]: room && monthPlace + 1,
    [wire.monthRankUrl]: rankingUrl,
    [wire.nameDecorationId]: nameDecorationOf(person),
    [wire.cardSkinId]: cardSkinOf(person),
    [wire.labelId]: labels.wornBy(person)?.id,
    ...wornJson(person),
    [wire.vip]: isMember(person),
    [wire.certified]: room !== undefined,
    [wire.masked]: person.masked,
    [wire.decorationsHidden]: person.decorationsHidden,
  };
}

/** The same with what only a profile page shows. */
export function profilePageJson(world: World, person: Person, viewer: Person) {
  const { photoUrl, photoStatus, photos, nameVerified, faceVerified, hosting } = profileDetailsWire;
  const hosts = world.rooms.hostedBy(person) !== undefined;
  return {
    ...profileJson(world, person, viewer),
    [photos]: person.photoUrls.map((url, at) => ({
      [photoUrl]: url,
      // Some people's last one is still looked at, or was refused: only they see it.
      [photoStatus]:
        at < 3
          ? PhotoStatus.shown.code
          : lastPhotoStatuses[Number(person.id) % lastPhotoStatuses.length]?.code,
    })),
    [nameVerified]: true,
    [faceVerified]: hosts,
    [hosting]: hosts,
  };
}
