import { useEffect, useRef } from 'preact/hooks';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { MediaPhase } from './media_player.ts';
import { MediaSeekBar } from './media_seek_bar.tsx';
import { ShownPlayer } from './shown_player.ts';
import { texts } from './texts.ts';
import { useAutoPip } from './use_auto_pip.ts';
import { useCovered, useOutOfSight } from './use_out_of_sight.ts';
import type { VideoPlayer } from './video_player.ts';
import { VideoPlayerRegistry } from './video_player_registry.ts';
import { VideoTextureView } from './video_texture_view.tsx';
import './video_view.css';

interface VideoViewProps {
  address: string;
  /** Tells apart two places that show the same video: each goes on where the person left it. */
  id?: string;
  /** Called with the video's width divided by its height, as soon as it is known. */
  onRatio?: (ratio: number) => void;
  /** Fills the whole place and cuts off what does not fit. */
  covers?: boolean;
  /** Called when a finger grabs the seek bar and when it lets go. */
  onSeeking?: (seeking: boolean) => void;
  onPlaying?: () => void;
  onEnded?: () => void;
  /** Without it, a tap takes effect at once instead of waiting for a second one. */
  onDoubleTap?: () => void;
}

/** Maximum time between the two taps of a double tap. */
const DOUBLE_TAP_MS = 300;

/** Plays one video as large as its place allows. A tap pauses or resumes it. It also pauses while out of sight. */
export function VideoView({ address, id = address, ...look }: VideoViewProps) {
  const registry = useHolder(VideoPlayerRegistry);
  const shown = useController(() => {
    const place = tryParseUri(address) && { key: id, address };
    const video = new ShownPlayer(registry, async () => place, false);
    void video.resolveMediaSource();
    return video;
  }, [address, id]);
  const covered = useCovered(); // another page may open before the video loads
  useEffect(() => (covered ? undefined : registry.bringToFront(id)), [id, covered]);
  useAutoPip();
  const player = shown.player.value;
  const retry = async () => {
    shown.letGo();
    await shown.resolveMediaSource();
  };
  if (player) return <Playing key={player} player={player} onRetry={retry} {...look} />;
  return tryParseUri(address) ? <div class="video-view" /> : <Failed />;
}

type PlayingProps = Omit<VideoViewProps, 'address' | 'id'> & {
  player: VideoPlayer;
  onRetry: () => Promise<void>;
};

function Playing({ player, onRetry, onRatio, covers, onSeeking, ...events }: PlayingProps) {
  const { media } = player;
  const phase = media.phase.value;
  const size = media.size.value;
  const playing = media.playing.value;
  const away = useOutOfSight();
  const goesOn = useRef(away); // one that appears out of sight has yet to begin
  useEffect(() => {
    if (away) {
      goesOn.current ||= playing || phase === 'opening';
      void player.pause();
    } else if (goesOn.current) {
      goesOn.current = false;
      void player.resume();
    }
  }, [away]);
  useEffect(() => {
    if (size) onRatio?.(size.width / size.height);
  }, [size]);
  useEffect(() => {
    if (playing) events.onPlaying?.();
  }, [playing]);
  // A video that ends during a drag does not go on to the next one.
  const held = useRef(false);
  const endHeld = useRef(false);
  const ended = useRef(events.onEnded);
  ended.current = events.onEnded;
  const last = useRef(phase);
  const follow = (next: MediaPhase) => {
    const before = last.current;
    last.current = next;
    if (next !== 'ended' || before === 'ended') return; // a video that has ended before begins again
    if (held.current) endHeld.current = true;
    else ended.current?.();
  };
  // Follows the signal itself: after the next rendering the finger may have let go.
  useEffect(() => media.phase.subscribe(follow), [media]);
  const hold = () => {
    held.current = true;
    onSeeking?.(true);
  };
  const letGo = (seconds: number) => {
    held.current = false;
    onSeeking?.(false);
    if (!endHeld.current) return;
    endHeld.current = false;
    if (seconds < Math.floor(media.duration.peek())) void player.resume();
    else events.onEnded?.();
  };
  const firstTap = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(firstTap.current), []);
  const tap = () => {
    const toggle = () => void (playing ? player.pause() : player.resume());
    if (!events.onDoubleTap) return toggle();
    if (firstTap.current !== undefined) {
      clearTimeout(firstTap.current);
      firstTap.current = undefined;
      return events.onDoubleTap();
    }
    if (!playing) toggle();
    firstTap.current = setTimeout(() => {
      firstTap.current = undefined;
      if (playing) toggle();
    }, DOUBLE_TAP_MS);
  };
  if (phase === 'failed') return <Failed onRetry={onRetry} />;
  return (
    <div class={`video-view${covers ? ' covers' : ''}${phase === 'opening' ? ' opening' : ''}`}>
      <VideoTextureView media={media} />
      {(phase === 'opening' || phase === 'stalled') && <Spinner color={colors.lightText} />}
      {phase !== 'opening' && (
        <>
          <Pressable class="toggle" label={playing ? texts.pause : texts.play} onPress={tap}>
            <span class={playing ? 'gone' : undefined}>
              <Icon name="play" size={90} filled />
            </span>
          </Pressable>
          <MediaSeekBar
            player={media}
            color={covers ? colors.accent : undefined}
            gap={covers ? screenMetrics.value.width / 4 : 0}
            onPreview={hold}
            onRelease={letGo}
          />
        </>
      )}
    </div>
  );
}

function Failed({ onRetry }: { onRetry?: () => Promise<void> }) {
  return (
    <div class="video-view failed">
      <EmptyStateView message={texts.failed} action={onRetry} />
    </div>
  );
}
