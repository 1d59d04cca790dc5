import { useEffect } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { ShownPlayer } from '#media/video/shown_player.ts';
import { useOutOfSight } from '#media/video/use_out_of_sight.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { VideoTextureView } from '#media/video/video_texture_view.tsx';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './calls.css';
import './callee_presentation.css';
import { findCalleeVideo } from './callee_video.ts';

/** Shows a person's picture, then their video or, without one, a muted and veiled view of their live room. */
export function CalleePresentation({ entry }: { entry: CallEntryRecord }) {
  const players = useHolder(VideoPlayerRegistry);
  const rooms = useHolder(RemovableListState);
  const calls = useHolder(CallService);
  const { owner, videoUrl } = entry;
  const video = useController(() => {
    const shown = new ShownPlayer(players, () => findCalleeVideo(entry, rooms, calls), !videoUrl);
    void shown.resolveMediaSource();
    return shown;
  }, [entry.id, videoUrl]);
  useEffect(() => (videoUrl ? players.bringToFront(videoUrl) : undefined), [videoUrl]);
  const player = video.player.value;
  const masked = owner.masked === true;
  return (
    <div class="presentation">
      <RemoteImage
        src={masked ? null : owner.avatarUrl}
        height="100%"
        fit="cover"
        instead={<UserAvatarView profile={owner} masked={masked} size={120} />}
        eager
      />
      {player && <Playing video={video} player={player} veiled={!videoUrl} />}
    </div>
  );
}

interface PlayingProps {
  video: ShownPlayer;
  player: VideoPlayer;
  veiled: boolean;
}

/** Plays while the page is in sight. */
function Playing({ video, player, veiled }: PlayingProps) {
  const away = useOutOfSight();
  const ended = player.media.phase.value === 'ended';
  useEffect(() => {
    if (away) video.pause();
    else video.resume();
  }, [video, player, away, ended]);
  const { size, phase } = player.media;
  return (
    <>
      <VideoTextureView media={player.media} />
      {veiled && size.value !== null && phase.value !== 'opening' && <div class="veil" />}
    </>
  );
}
