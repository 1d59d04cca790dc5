/*
 * Draws the slots of gift combos as banners whose counts roll to each new value. Data goes one
 * way: a slot's signal gives an item, a phase and the count to show, the lane turns the phase into
 * classes, and the banner passes the count on to an element that animates its own text. Which gift
 * is shown and when is decided by the slots. Taps on a sender go back through `onUserTap`.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { nameOf } from '#shared/people/name_of.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { moveNumber } from '#ui_kit/animation/move_number.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { textSizes } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import {
  displayMsOf,
  type GiftComboItem,
  type GiftComboSlot,
  type GiftComboSlots,
} from './gift_combo_slots.ts';
import './gift_combo_lanes.css';
import { texts } from './texts.ts';

interface GiftComboLanesProps {
  combos: Pick<GiftComboSlots, 'slots'>;
  onUserTap?: (sender: UserProfile) => void;
}

/** Banners of gifts being given, in two lanes: the first below, the second above it. */
export function GiftComboLanes({ combos, onUserTap }: GiftComboLanesProps) {
  return (
    <div class="gift-lanes">
      {combos.slots.map((slot, lane) => (
        <LaneView key={lane} slot={slot} second={lane === 1} onUserTap={onUserTap} />
      ))}
    </div>
  );
}

interface LaneViewProps extends Pick<GiftComboLanesProps, 'onUserTap'> {
  slot: ReadonlySignal<GiftComboSlot | null>;
  second: boolean;
}

function LaneView({ slot, second, onUserTap }: LaneViewProps) {
  const shown = slot.value;
  if (!shown) return null;
  const { item, phase, shownCount } = shown;
  const looks = ['gift-lane', second && 'high', phase !== 'leaving' && 'here'];
  // The key joins sender and gift: another pair gets a new element and starts its count afresh,
  // while a higher count for the same pair keeps the element and rolls on.
  return (
    <div key={`${item.sender.id} ${item.gift.id}`} class={looks.filter(Boolean).join(' ')}>
      <Banner item={item} count={shownCount} onUserTap={onUserTap} />
    </div>
  );
}

interface BannerProps extends Pick<GiftComboLanesProps, 'onUserTap'> {
  item: GiftComboItem;
  count: number;
}

function Banner({ item, count, onUserTap }: BannerProps) {
  const { sender, gift } = item;
  const press = onUserTap && (() => onUserTap(sender));
  const name = nameOf(sender);
  return (
    <div class="gift-banner">
      <div class="face">
        <UserAvatarView profile={sender} masked={sender.masked ?? false} size={42} onPress={press} />
      </div>
      <div class="who">
        {press ? (
          <Pressable class="name" onPress={press}>
            {name}
          </Pressable>
        ) : (
          <div class="name">{name}</div>
        )}
        <div class="given">
          {texts.gives}
          <b>{gift.name}</b>
        </div>
      </div>
      <div class="picture">
        <RemoteImage src={gift.pictureUrl} width={72} height={72} fit="contain" instead="" eager />
      </div>
      <Count item={item} count={count} />
    </div>
  );
}

/** Counts above this are animated. */
const MAX_STATIC_COUNT = 9;

/**
 * Takes 10 ms a gift, at least 600, and ends 1200 ms before the display time is over, so that the
 * final count stands for a while. The minimum wins over that: a display time of 1500 gives 600,
 * not 300.
 */
export function rollMsOf(item: GiftComboItem): number {
  return Math.min(Math.max(item.count * 10, 600), Math.max(displayMsOf(item) - 1200, 600));
}

/**
 * Goes by the price of one gift, not of the whole combo: 99 gives `heading`, 100 to 1999 `huge`,
 * and 2000 or more 36.
 */
const fontSizeOf = (price: number) => (price < 100 ? textSizes.heading : price < 2000 ? textSizes.huge : 36);

function Count({ item, count }: BannerProps) {
  const element = useRef<HTMLDivElement>(null);
  // The number now on screen. A count that changes during a roll goes on from here, not from the
  // former target.
  const last = useRef<number>(undefined);
  // The text is written directly, so the frames of a roll need no rendering. A layout effect fills
  // it before the browser paints the empty element.
  useLayoutEffect(() => {
    const view = element.current as HTMLDivElement;
    const show = (number: number) => {
      const next = Math.round(number);
      if (next === last.current) return; // most frames of a small difference change nothing
      last.current = next;
      view.textContent = texts.times + next;
    };
    if (count <= MAX_STATIC_COUNT) return show(count);
    // Fast at first and slow at the end: half the time covers 1 - 0.5 ** 3 = 0.875 of the way.
    const curve = (share: number) => 1 - (1 - share) ** 3;
    // With nothing shown before, the start equals the target, so a new banner does not count up
    // from 0.
    return moveNumber({ from: last.current ?? count, to: count, ms: rollMsOf(item), curve, show });
  }, [count]);
  return (
    <div
      ref={element}
      class="count"
      style={{ fontFamily: figureFont, fontSize: fontSizeOf(item.gift.price) }}
    />
  );
}
