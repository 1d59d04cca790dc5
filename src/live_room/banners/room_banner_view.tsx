/*
 * Draws the banner that the queue currently shows and reports taps and upward swipes back to it.
 * The queue decides when a banner leaves and which comes next; the view only asks it to dismiss
 * one. A tap also leads to the banner's room, with a question first if the person might not want
 * to leave the present one. The banner itself combines a background chosen by level with the parts
 * of the parsed template.
 */
import { useEffect, useRef, useState } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { MaterialSlot } from '#shared/catalogue/material_slot.tsx';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useUnasked } from '#ui_kit/layers/use_unasked.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { ScrollingText } from '#ui_kit/text/scrolling_text.tsx';
import { FeedSwipeLock } from '../page/feed_swipe_lock.ts';
import { RoomPager } from '../page/room_pager.ts';
import { useSwitchRoom } from '../page/use_switch_room.ts';
import { type BannerPart, parseBannerTemplate } from './banner_text.ts';
import { BannerFrame, type RoomBanner } from './room_banner.ts';
import { RoomBannerQueue, type ShownBanner } from './room_banner_queue.ts';
import './room_banner_view.css';
import { texts } from './texts.ts';

const DESIGN_WIDTH = 345;
/** Duration of the entrance; the style sheet has the same value. */
const ENTERING_MS = 500;

/** A banner about another room. A tap goes there, a swipe up dismisses it. */
export function RoomBannerView() {
  const queue = useHolder(RoomBannerQueue);
  const openRoom = useOpenRoomOfBanner();
  // When a banner starts to leave, the queue publishes a new object around the same `banner`. As
  // that is the key, the element stays mounted and can play its exit, while the next banner starts
  // afresh with its own entrance state.
  const shown = queue.shown.value;
  // Narrow screens shrink the banner and wide ones do not enlarge it: a width of 300 gives about
  // 0.87, a width of 414 gives 1.
  const zoom = Math.min(1, screenMetrics.value.width / DESIGN_WIDTH);
  return (
    <div class="room-banners" style={{ zoom }} aria-live="polite">
      {shown && (
        <Banner
          key={shown.banner}
          {...shown}
          onTap={() => {
            // Dismissing comes first, so the banner is already leaving while a confirmation may
            // still be open.
            queue.dismiss(shown.banner);
            void openRoom(shown.banner);
          }}
          onPushedAway={() => queue.dismiss(shown.banner)}
        />
      )}
    </div>
  );
}

/**
 * Returns a function that reads the current room and the swipe lock when it is called, so it
 * judges by the state at the tap and not at the last render.
 */
function useOpenRoomOfBanner() {
  const { current } = useHolder(RoomPager);
  const { swipeEnabled } = useHolder(FeedSwipeLock);
  const switchRoom = useSwitchRoom();
  const layers = useLayers();
  return async ({ roomId, asksFirst, hostName }: RoomBanner) => {
    const elsewhere = current.peek().id !== roomId;
    const asks = asksFirst || !swipeEnabled.peek(); // the person writes or plays
    const question = { message: fillText(texts.askToGo, { name: hostName ?? texts.host }) };
    // The question is put only if the banner is about another room and there is a reason to ask.
    // For the current room `switchRoom` is called without asking; a refusal ends here.
    if (!elsewhere || !asks || (await confirm(layers, question))) switchRoom(roomId);
  };
}

interface BannerProps extends ShownBanner {
  onTap: () => void;
  onPushedAway: () => void;
}

/**
 * Draws one banner from entrance to exit. Taps are ignored while it leaves, so a second tap cannot
 * open the room again.
 */
function Banner({ banner, leaving, onTap, onPushedAway }: BannerProps) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  const element = useRef<HTMLDivElement>(null);
  const [entered, enter] = useState(false);
  // The timer starts once per mounted banner and is cancelled if the banner goes before its
  // entrance is over.
  useEffect(() => {
    const timer = setTimeout(() => enter(true), ENTERING_MS);
    return () => clearTimeout(timer);
  }, []);
  useUnasked(element);
  // Upward speed is negative. A drag that ends downwards or at rest does not dismiss the banner.
  useDrag(element, { axis: 'y', bothWays: true, ended: (_, speed) => speed.y < 0 && onPushedAway() });

  // Without a loaded catalogue or a matching entry both lookups give undefined, and the banner is
  // drawn with what its message holds.
  const gift = catalogue.value?.gifts.find(({ id }) => id === banner.giftId);
  const border = catalogue.value?.levelBorders.find(({ level }) => level === banner.level)?.imageUrl;
  // Serves as the whole background below level 1, and from level 1 on as the substitute handed to
  // the border image or the material.
  const plate = <i class="plate" />;
  /** Special borders are as high as a plaque. */
  const frame = banner.level > 0 && banner.frame === BannerFrame.ribbon ? BannerFrame.plaque : banner.frame;
  // From level 1 on, a border image from the catalogue is preferred; without one, the level serves
  // as the entry id of a material, which counts as entered only between entrance and exit.
  return (
    <div
      ref={element}
      class={`room-banner ${frame.name}${banner.level > 0 ? ' bordered' : ''}${leaving ? ' leaving' : ''}`}
    >
      {banner.level < 1 ? (
        plate
      ) : border ? (
        <RemoteImage src={border} width={DESIGN_WIDTH} height={155} fit="fill" instead={plate} bare eager />
      ) : (
        <MaterialSlot
          entryId={banner.level}
          width={DESIGN_WIDTH}
          entered={entered && !leaving}
          instead={plate}
        />
      )}
      <Pressable onPress={() => leaving || onTap()}>
        <span class="words">
          <ScrollingText speed={50} gap={25} startAt={50}>
            {parseBannerTemplate(banner, gift).map((part, at) => (
              <Part key={at} part={part} />
            ))}
          </ScrollingText>
        </span>
        <span class="go">{texts.goThere}</span>
      </Pressable>
    </div>
  );
}

function Part({ part }: { part: BannerPart }) {
  // The empty `alt` marks the picture as decoration, so screen readers pass over it.
  if (part.kind === 'picture') return <img src={part.url} alt="" />;
  return <span class={part.kind}>{part.text}</span>;
}
