import { AccountStateStore } from '#account/account_state_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import type { UserInfo } from '#data/user_info.ts';
import { GiftEffects } from '#gifts/animation/gift_effects.ts';
import { LoopingMovie } from '#ui_kit/animation/looping_movie.tsx';
import { Icon } from '#ui_kit/icon.tsx';
import { useRouteListener } from '#ui_kit/layers/use_layers.ts';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { EntranceLanes, RUN_MS } from './entrance_lanes.ts';
import './entrance_lanes_view.css';
import { nameOf } from '../chat/room_line_view.tsx';
import { RoomStateHolder } from '../room_state_holder.ts';
import { describeUserBadge } from './user_badge.ts';

/** Those who come with some ado pass by. Touches go through. */
export function EntranceLanesView() {
  const room = useHolder(RoomStateHolder);
  const account = useHolder(AccountStateStore);
  const catalogue = useHolder(MaterialCatalogStore);
  const { queue } = useHolder(GiftEffects);
  const lanes = useController(() => new EntranceLanes(room, account, catalogue, queue));
  const pause = (paused: boolean) => {
    lanes.paused = paused;
  };
  useRouteListener({ covered: () => pause(true), uncovered: () => pause(false) });
  const items = lanes.items.value;
  const lastIn = new Map(items.map(({ lane, number }) => [lane, number]));
  return (
    <div class="entrance-lanes">
      {items.map(({ user, lane, number }) => (
        <div
          key={number}
          class={lastIn.get(lane) === number ? 'entrance' : 'entrance passed'}
          style={{ top: `${lane * 33.3}%`, '--run': `${RUN_MS}ms` }}
        >
          <EntranceBanner user={user} />
        </div>
      ))}
    </div>
  );
}

/** A banner that the person wears, or else one by their level. */
function EntranceBanner({ user }: { user: UserInfo }) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  const known = user.bannerId
    ? catalogue.value?.entranceBanners.find(({ id }) => id === user.bannerId)
    : undefined;
  const still = known?.imageUrl && <RemoteImage src={known.imageUrl} height="100%" fit="fill" instead="" />;
  const tier = Math.min(5, Math.floor((user.level ?? 0) / 10));
  return (
    <div class={`entrance-banner tier-${tier}`}>
      <div class="ground">
        {known?.movie ? <LoopingMovie material={known.movie} fit="fill" instead={still} /> : still}
      </div>
      <UserAvatarView profile={user} size={25} masked={user.masked === true} />
      <b>{nameOf(user)}</b>
      <span>{describeUserBadge(user)}</span>
      <LevelMedal level={user.level ?? 0} />
    </div>
  );
}

/** From the third level on; every five levels there is a finer one. */
function LevelMedal({ level }: { level: number }) {
  if (level < 3) return null;
  const metal = medals[Math.min(medals.length, Math.ceil(level / 5)) - 1];
  return (
    <span class="medal" style={{ background: `linear-gradient(135deg, ${metal})` }}>
      <Icon name="crown" size={14} filled />
    </span>
  );
}

const medals = [
  '#f0c9a0, #a9683a',
  '#f4f7fa, #8d9aa8',
  '#ffe9a6, #e0962a',
  '#b9f5e3, #1fa58f',
  '#bcdcff, #3a6fe0',
  '#ffc4ea, #a03fe0',
];
