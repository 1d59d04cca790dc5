import { useCallback, useMemo, useState } from 'preact/hooks';
import { BannerEntryStore } from '#account/banner_entry_store.ts';
import { type BannerEntry, BannerPlace } from '#data/banner_entry.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { Carousel } from '#ui_kit/carousel.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomChallenge } from '../challenge/room_challenge.ts';
import { EdgeDrawer } from './edge_drawer.tsx';
import './room_promo_drawer.css';
import { RoomSessionController } from '../room_session_controller.ts';
import { texts } from '../texts.ts';

/** Pictures of what goes on elsewhere. While somebody stands beside the host there is no place for them. */
export function RoomPromoDrawer({ onOpenLink }: { onOpenLink: (link: string) => void }) {
  const { entries } = useHolder(BannerEntryStore);
  const { phase } = useHolder(RoomSessionController);
  const { ticker } = useHolder(RoomChallenge);
  const telemetry = useHolder(Telemetry);
  const shown = useMemo(
    () => entries.value?.filter(({ kind }) => kind === BannerPlace.room),
    [entries.value],
  );
  const [current, turnedTo] = useState<BannerEntry>();
  const renderItem = useCallback(
    (entry: BannerEntry) => (
      <Pressable
        label={texts.offers}
        onPress={() => {
          onOpenLink(entry.linkUrl);
          telemetry.reportEventIfEnabled('bannerTap', { entry: entry.id, scene: 'room' });
        }}
      >
        <RemoteImage src={entry.imageUrl} width={78} height={44} fit="cover" radius={6} />
      </Pressable>
    ),
    [telemetry],
  );
  if (!shown?.length || phase.value.name !== 'none' || ticker.value) return null;
  return (
    <div class="room-promo">
      <EdgeDrawer side="left">
        <div class="pictures">
          <Carousel items={shown} axis="y" renderItem={renderItem} onShown={turnedTo} everyMs={4000} />
        </div>
        <div class="dots" aria-hidden="true">
          {shown.map((entry) => (
            <i key={entry.id} class={entry === current ? 'current' : undefined} />
          ))}
        </div>
      </EdgeDrawer>
    </div>
  );
}
