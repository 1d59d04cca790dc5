import { useRef } from 'preact/hooks';
import { VideoTextureView, type VideoZoom } from '#media/video/video_texture_view.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useEvents } from '#ui_kit/use_events.ts';
import type { RoomMediaController } from './room_media_controller.ts';
import './room_stage.css';

interface RoomStageProps {
  media: RoomMediaController;
  /** Stands behind the picture, and for it until it comes. */
  coverUrl: string | null | undefined;
}

/** What the host shows. On a cleared stage it can be enlarged with two fingers. */
export function RoomStage({ media, coverUrl }: RoomStageProps) {
  const zoom = useRef<VideoZoom>(null);
  useEvents(media.viewResets, () => zoom.current?.reset());
  const player = media.player.value;
  const { top, right, bottom, ratio } = media.place.value;
  const playing = player?.media.phase.value === 'ready' && player.media.size.value !== null;
  /** Blurring what nobody sees would cost as much as the picture itself. */
  const filled = playing && ratio === null && bottom === 0;
  return (
    <div class="room-stage">
      {!filled && coverUrl && (
        <div class="room-cover">
          <RemoteImage src={coverUrl} height="100%" instead="" eager />
        </div>
      )}
      {player && (
        <div
          class={ratio ? 'room-picture lying' : 'room-picture'}
          style={{ top, right, bottom: ratio ? 'auto' : bottom, aspectRatio: ratio ?? undefined }}
        >
          <VideoTextureView media={player.media} zoom={media.stageHidden.value ? zoom : undefined} />
        </div>
      )}
    </div>
  );
}
