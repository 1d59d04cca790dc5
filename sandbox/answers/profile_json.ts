import { PhotoStatus } from '#data/people/profile_details.ts';
import { profileDetailsWire, profileWire as wire } from '#data/people/wire.ts';
import { labelOf } from '#shared/people/name_of.ts';
import type { Person } from '../world/people.ts';
import type { World } from '../world/world.ts';

const lastPhotoStatuses = PhotoStatus.members;

export const isMember = (person: Person) => person.level > 30;

/** A member's level: 2 for the first, and over 200 at the highest level. */
export const vipLevelOf = (person: Person) =>
  isMember(person) ? Math.round((person.level - 30) ** 2 * 2.2) : null;

/** The id of the name's decoration: colours, or colours with a frame. */
export const nameDecorationOf = ({ level }: Person) => (level > 38 ? 2 : level > 35 ? 1 : null);

/** The grade, which is low for most people and passes 100 at the highest levels. */
export const gradeOf = ({ level }: Person) =>
  level < 28 ? level % 3 : 3 + Math.round((level - 27) ** 2 * 0.6);

/** The noble rank, from 1 to 7. */
export const nobleRankOf = ({ level }: Person) => (level > 33 ? Math.min(7, level - 33) : null);

/** The badge's id in the catalogue. The functions below return catalogue ids too. */
export const badgeOf = ({ level }: Person) => (level > 25 ? 1 + (level % 3) : undefined);

/** A person's name as others see it. */
export const shownNameOf = ({ name, masked }: Person) => labelOf({ displayName: name, masked });

export const frameOf = ({ level, masked }: Person) => (masked ? 1 : { 3: 1, 5: 2 }[level % 7]);

export const cardSkinOf = ({ level }: Person) => ({ 4: 1, 8: 2 })[level % 10];

/** The background of their messages in a room. */
export const bubbleOf = (person: Person) => (isMember(person) ? 1 + (person.level % 2) : null);

/** The host level. 0 for people who neither host nor create anything. */
export function hostLevelOf({ posts, rooms }: World, person: Person): number {
  const room = rooms.hostedBy(person);
  return room ? 1 + Math.floor(room.coins / 1000) : Math.min(posts.by(person).length, 1);
}

export const wornJson = (person: Person) => ({
  [wire.avatarFrameId]: frameOf(person),
  [wire.badgeId]: badgeOf(person),
  [wire.bubbleId]: bubbleOf(person),
});

/** A person's profile as `viewer` sees it. Add further fields by spreading: `{ ...profileJson(…), id }`. */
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
    [wire.followed]: person === viewer ? null : people.follows(viewer, person),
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
    [wire.vipLevel]: vipLevelOf(person),
    [wire.certified]: room !== undefined,
    [wire.masked]: person.masked,
    [wire.decorationsHidden]: person.decorationsHidden,
  };
}

/** The profile with the additional fields of the profile page. */
export function profilePageJson(world: World, person: Person, viewer: Person) {
  const { photoUrl, photoStatus, photos, nameVerified, faceVerified, hosting } = profileDetailsWire;
  const hosts = world.rooms.hostedBy(person) !== undefined;
  return {
    ...profileJson(world, person, viewer),
    [photos]: person.photoUrls.map((url, at) => ({
      [photoUrl]: url,
      // The last picture of some people is under review or refused, and visible only to them.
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
