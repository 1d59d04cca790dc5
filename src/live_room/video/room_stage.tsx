import { useEffect, useRef } from 'preact/hooks';
import { VideoTextureView, type VideoZoom } from '#media/video/video_texture_view.tsx';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import type { RoomMediaController } from './room_media_controller.ts';
import './room_stage.css';

interface RoomStageProps {
  media: RoomMediaController;
  /** The cover, shown until the video plays and behind it. */
  coverUrl: string | null | undefined;
}

/** The room's video. On a cleared stage two fingers can zoom it, and a tap brings everything else back. */
export function RoomStage({ media, coverUrl }: RoomStageProps) {
  const stage = useRef<HTMLDivElement>(null);
  useTapOnCleared(stage, media);
  const zoom = useRef<VideoZoom>(null);
  useEvents(media.viewResets, () => zoom.current?.reset());
  const player = media.player.value;
  const place = media.place.value;
  const playing = player?.media.phase.value === 'ready' && player.media.size.value !== null;
  /** Hide the blurred background when the video covers it: the blur costs as much as the video itself. */
  const filled = playing && Object.values(place).every((space) => space === 0);
  return (
    <div ref={stage} class="room-stage">
      {coverUrl && (
        <div class="room-cover" hidden={filled}>
          <RemoteImage src={coverUrl} height="100%" instead="" eager />
        </div>
      )}
      {player && (
        <div class="room-picture" style={place}>
          <VideoTextureView media={player.media} zoom={media.stageHidden.value ? zoom : undefined} />
        </div>
      )}
    </div>
  );
}

/** A press that moves further than this is a drag. */
const SLOP = 10;

function useTapOnCleared(
  stage: { readonly current: HTMLElement | null },
  { stageHidden }: RoomMediaController,
): void {
  const cleared = stageHidden.value;
  useEffect(() => {
    if (!cleared) return;
    const listening = new AbortController();
    const { signal } = listening;
    let start: PointerEvent | undefined;
    const press = (event: PointerEvent) => {
      start = event;
    };
    // After the drag of a mouse there is a click, too.
    const tap = ({ clientX, clientY }: MouseEvent) => {
      if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) < SLOP)
        stageHidden.value = false;
    };
    stage.current?.addEventListener('pointerdown', press, { signal });
    stage.current?.addEventListener('click', tap, { signal });
    return () => listening.abort();
  }, [cleared]);
}
