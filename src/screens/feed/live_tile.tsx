/*
 * Wraps a room's cover card and fades the room's silent video in over it. The video plays only
 * while the tile is in sight and autoplay is allowed, and it stays hidden while it opens or while
 * two hosts share the picture. The tile also registers itself as the target of a guide step, which
 * is offered when the tile comes into sight and put off when it leaves.
 */
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { SettingsProvider } from '#account/settings_provider.ts';
import { readOrNull } from '#core/json.ts';
import { fillText } from '#core/text_table.ts';
import { readVideoLayoutFromJson } from '#live_room/video/video_layout.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { VideoTextureView } from '#media/video/video_texture_view.tsx';
import { Platform } from '#platform/platform.ts';
import { FeatureGuide, GuideStep } from '#shared/guide/feature_guide.ts';
import { labelOf } from '#shared/people/name_of.ts';
import { ItemCoverCard, type RoomCardProps } from '#shared/rooms/room_cards.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { useInSight } from '#ui_kit/frame/in_sight.tsx';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { autoplayAllowed } from './autoplay.ts';
import './live_tile.css';
import { texts } from './texts.ts';
import { useRoomVideo } from './use_room_video.ts';

/** The stream's messages arrive up to this long before the pictures that they describe are shown. */
const MAX_AHEAD_MS = 4000;

interface LiveTileProps extends RoomCardProps {
  ratio: number;
}

/** The first tile of the grid, with the room's muted video. */
export function LiveTile(card: LiveTileProps) {
  const settings = useHolder(SettingsProvider);
  const { connectivity } = useHolder(Platform);
  const guide = useHolder(FeatureGuide);
  const gate = useHolder(StartupGate);
  const tile = useRef<HTMLDivElement>(null);
  // The guide keeps the hint from when it was registered, while the card's props may change with
  // each render. Through this ref a tap calls the newest onPress.
  const latest = useRef(card);
  latest.current = card;
  const autoplay = useMemo(() => autoplayAllowed(settings, connectivity), []);
  const seen = useInSight().value;
  const player = useRoomVideo(card.room.id, { plays: seen && autoplay.value, silent: true });
  useEffect(() => {
    const hint = {
      element: () => tile.current,
      title: fillText(texts.tileGuideTitle, { name: labelOf(card.room.host) }),
      hint: texts.tileGuide,
      onTap: () => latest.current.onPress(),
    };
    return guide.register(GuideStep.feedPreview, hint);
  }, [guide]);
  // This effect must stay below the one that registers the hint: effects run in order, so the step
  // is known before it is asked for. The cleanup runs when the tile leaves sight or is removed.
  useEffect(() => {
    if (!seen) return;
    void guide.show([GuideStep.feedPreview]);
    return () => guide.putOff(GuideStep.feedPreview);
  }, [guide, seen]);
  const media = player?.media;
  const shared = useSharedPicture(player);
  const opened = media ? media.size.value !== null && media.phase.value !== 'opening' : false;
  const shows = opened && !shared; // two hosts side by side would leave half of the tile empty
  // The video is hidden by opacity and stays mounted, so it can go on opening behind the cover.
  // The sign appears only together with a visible picture.
  return (
    <div ref={tile} class="live-tile">
      <ItemCoverCard {...card} eager onCover={() => gate.settle()}>
        {media && (
          <div class="picture" style={{ opacity: shows ? 1 : 0 }}>
            <VideoTextureView media={media} />
          </div>
        )}
      </ItemCoverCard>
      {shows && (
        <span class="sign">
          <Icon name="live" size={15} />
        </span>
      )}
    </div>
  );
}

/** Whether two hosts share the picture. */
function useSharedPicture(player: VideoPlayer | null): boolean {
  const message = player?.lastMessage.value;
  // No message, or one from which no layout can be read, counts as a picture that is not shared.
  const shared = !!message && readOrNull(() => readVideoLayoutFromJson(message))?.mode === 'split';
  const [before, setBefore] = useState(shared);
  // The old value lingers so that the tile hides early and returns late. If a split ends at second
  // 10, `shared` turns false at once but `before` stays true until second 14, when the pictures
  // have caught up. A change in between cancels the timer.
  useEffect(() => {
    const timer = setTimeout(() => setBefore(shared), MAX_AHEAD_MS);
    return () => clearTimeout(timer);
  }, [shared]);
  return shared || before;
}
