/*
 * Draws the banners and effects that an `EntranceLanes` controller decides on. Arrivals reach the
 * controller from the room, it puts them into lanes, and the view renders its list of items, while
 * effects go through a separate queue to `GiftAnimationView`. Each banner picks its background and
 * medal from the material catalogue, with fallbacks by grade. A masked person's own choices are
 * skipped at both places.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { type ConfigListBundle, DecorationPlace, DecorationReason } from '#data/config_list_bundle.ts';
import type { UserInfo } from '#data/people/user_info.ts';
import { GiftAnimationView } from '#gifts/animation/gift_animation_view.tsx';
import { isOutOfSight, Platform } from '#platform/platform.ts';
import { LoopingMovie } from '#shared/catalogue/looping_movie.tsx';
import { nameOf } from '#shared/people/name_of.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { EntranceLanes, RUN_MS } from './entrance_lanes.ts';
import './entrance_lanes_view.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { describeUserBadge } from './user_badge.ts';

/** Entrance banners with their effects. Lets touches through. */
export function EntranceLanesView() {
  const room = useHolder(RoomStateHolder);
  const account = useHolder(AccountStateStore);
  const catalogue = useHolder(MaterialCatalogStore);
  const { lifecycle } = useHolder(Platform);
  const { covered } = useLayer();
  // Called by the controller for each arrival, so it peeks at the current state instead of relying
  // on what was true at render time.
  const outOfSight = () => covered.peek() || isOutOfSight(lifecycle);
  const lanes = useController(() => new EntranceLanes(room, account, catalogue, outOfSight));
  const items = lanes.items.value;
  // Items are in order of arrival and later map entries overwrite earlier ones, so this keeps the
  // newest banner of each lane. With numbers 1 and 4 both in lane 0, the map holds 4 and banner 1
  // gets the class `passed`. A banner leaves when its `make-way` animation ends or when the
  // controller's own timer runs out, whichever is first; the second `drop` finds nothing to
  // remove.
  const lastIn = new Map(items.map(({ lane, number }) => [lane, number]));
  return (
    <>
      <GiftAnimationView queue={lanes.effects} />
      <div class="entrance-lanes">
        {items.map((item) => (
          <div
            key={item.number}
            class={lastIn.get(item.lane) === item.number ? 'entrance' : 'entrance passed'}
            style={{ top: item.lane * 40, '--run': `${RUN_MS}ms` }}
            onAnimationEnd={({ animationName }) => animationName === 'make-way' && lanes.drop(item)}
          >
            <EntranceBanner user={item.user} />
          </div>
        ))}
      </div>
    </>
  );
}

/**
 * Grades 1 to 5 give tier 1, 6 to 10 tier 2, and everything from 26 up tier 6. Grade 0 is raised
 * to tier 1. `medals` is indexed by tier, so it needs an entry for each tier up to this number.
 */
const MAX_TIER = 6;

/** Every five grades share one tier. */
const tierOf = (grade: number) => Math.min(Math.max(Math.ceil(grade / 5), 1), MAX_TIER);

/**
 * The person's own entrance banner, or else one by grade. All knights of the room share one. What a masked person has
 * chosen would tell who they are.
 */
function EntranceBanner({ user }: { user: UserInfo }) {
  const catalogue = useHolder(MaterialCatalogStore).catalogue.value;
  const grade = user.grade ?? 0;
  const knight = user.rank.level > 0;
  // Stays undefined when the catalogue has not loaded or no longer lists the banner; the choice by
  // grade then applies.
  const worn =
    user.bannerId && !user.masked
      ? catalogue?.entranceBanners.find(({ id }) => id === user.bannerId)
      : undefined;
  // An empty image address also falls through to the ground by grade. Knights skip that ground and
  // are left to their own class.
  const picture = worn?.imageUrl || (!knight && catalogue && findGround(catalogue, grade)?.imageUrl);
  const still = picture && <RemoteImage src={picture} height="100%" fit="fill" instead="" />;
  return (
    <div class={knight ? 'entrance-banner knight' : `entrance-banner tier-${tierOf(grade)}`}>
      <div class="ground">
        {worn?.movie ? <LoopingMovie material={worn.movie} fit="fill" instead={still} /> : still}
      </div>
      <UserAvatarView profile={user} size={25} masked={user.masked === true} />
      <b>{nameOf(user)}</b>
      <span>{describeUserBadge(user)}</span>
      <Medal user={user} />
    </div>
  );
}

/**
 * Here `ids` holds grades, and the exact grade must be listed; there is no nearest match. The
 * first fitting decoration wins. Without one, the banner has just its tier class.
 */
const findGround = ({ decorations }: ConfigListBundle, grade: number) =>
  decorations.find(
    ({ place, reason, ids }) =>
      place === DecorationPlace.entranceGround && reason === DecorationReason.grade && ids.includes(grade),
  );

const FIRST_MEDAL = 3;

/** The person's own badge, or else one by grade. */
function Medal({ user: { grade, equipped, masked } }: { user: UserInfo }) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  // Falsy for a masked person, for someone without a badge and for an id that the catalogue lacks.
  // All of them get the medal by grade.
  const badge =
    !masked && equipped.badgeId && catalogue.value?.badges.find(({ id }) => id === equipped.badgeId);
  // False below grade 3. Grade 12 is tier 3 and takes `medals[2]`. The same element also stands in
  // for the picture of a person's own badge.
  const earned = (grade ?? 0) >= FIRST_MEDAL && (
    <span class="medal" style={{ background: `linear-gradient(135deg, ${medals[tierOf(grade ?? 0) - 1]})` }}>
      <Icon name="crown" size={14} filled />
    </span>
  );
  if (!badge) return earned || null;
  return (
    <span class="badge">
      <RemoteImage src={badge.imageUrl} width={28} height={28} fit="contain" instead={earned || ''} />
    </span>
  );
}

/**
 * Start and end colour of the gradient, lowest tier first. Each string goes into `linear-gradient`
 * as it is, comma included.
 */
const medals = [
  '#f0c9a0, #a9683a',
  '#f4f7fa, #8d9aa8',
  '#ffe9a6, #e0962a',
  '#b9f5e3, #1fa58f',
  '#bcdcff, #3a6fe0',
  '#ffc4ea, #a03fe0',
];
