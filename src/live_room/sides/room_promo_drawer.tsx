import { useCallback, useState } from 'preact/hooks';
import type { RoomLinkEntry } from '#data/rooms/room_detail.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Carousel } from '#ui_kit/pager/carousel.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { EdgeDrawer } from './edge_drawer.tsx';
import './room_promo_drawer.css';
import { texts } from '../texts.ts';
import { RoomSideState } from './room_side_state.ts';

/** A drawer at the left edge with the room's own banners. Each links to a page. */
export function RoomPromoDrawer() {
  const openLink = useOpenLink();
  const { promoEntries = [] } = useHolder(RoomStateHolder).detail.value ?? {};
  const pushedAway = useHolder(RoomSideState).pushedAway.left;
  const telemetry = useHolder(Telemetry);
  const [current, turnedTo] = useState<RoomLinkEntry>();
  const renderItem = useCallback(
    ({ entryId, iconUrl, link }: RoomLinkEntry) => (
      <Pressable
        label={texts.offers}
        onPress={() => {
          openLink(link);
          telemetry.reportEventIfEnabled('bannerTap', { entry: entryId, scene: 'room' });
        }}
      >
        <RemoteImage src={iconUrl} width={78} height={44} fit="cover" radius={6} />
      </Pressable>
    ),
    [telemetry, openLink],
  );
  if (promoEntries.length === 0) return null;
  return (
    <EdgeDrawer side="left" pushedAway={pushedAway}>
      <div class="room-promo">
        <div class="pictures">
          <Carousel
            items={promoEntries}
            axis="y"
            renderItem={renderItem}
            keyOf={({ entryId }) => entryId}
            onShown={turnedTo}
            everyMs={4000}
          />
        </div>
        <div class="dots" aria-hidden="true">
          {promoEntries.map((entry) => (
            <i key={entry.entryId} class={entry === current ? 'current' : undefined} />
          ))}
        </div>
      </div>
    </EdgeDrawer>
  );
}
