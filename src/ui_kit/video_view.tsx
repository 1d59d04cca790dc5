import { useEffect, useRef, useState } from 'preact/hooks';
import { Icon } from './icon.tsx';
import { Pressable } from './pressable.tsx';
import { Spinner } from './spinner.tsx';
import { Text } from './text.tsx';
import { texts } from './texts.ts';
import { colors } from './theme.ts';
import './video_view.css';

export interface VideoViewProps {
  address: string;
  /** Told the video's width to its height, as soon as it is known. */
  onRatio?: (ratio: number) => void;
}

/** Plays one video as large as its place allows. A tap pauses it and lets it go on. */
export function VideoView({ address, onRatio }: VideoViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [state, setState] = useState<'loading' | 'paused' | 'playing' | 'failed'>('loading');
  useEffect(() => {
    const element = video.current;
    return () => {
      element?.removeAttribute('src');
      element?.load(); // or it goes on loading
    };
  }, []);
  if (state === 'failed') {
    return (
      <div class="video-view">
        <Text color={colors.lightText}>{texts.videoFailed}</Text>
      </div>
    );
  }
  const playing = state === 'playing';
  const toggle = () => {
    if (playing) video.current?.pause();
    else video.current?.play().catch(() => {}); // left before it began
  };
  return (
    <div class="video-view">
      {/* biome-ignore lint/a11y/useMediaCaption: what people film comes without captions */}
      <video
        ref={video}
        src={address}
        autoPlay
        playsInline
        onLoadedMetadata={({ currentTarget: { videoWidth, videoHeight } }) => {
          if (videoHeight > 0) onRatio?.(videoWidth / videoHeight);
        }}
        onLoadedData={() => setState((now) => (now === 'loading' ? 'paused' : now))}
        onPlaying={() => setState('playing')}
        onPause={() => setState('paused')}
        onError={() => setState('failed')}
      />
      {state === 'loading' ? (
        <Spinner color={colors.lightText} />
      ) : (
        <Pressable class="toggle" label={playing ? texts.pause : texts.play} onPress={toggle}>
          <span style={{ opacity: playing ? 0 : 1 }}>
            <Icon name="play" size={26} filled />
          </span>
        </Pressable>
      )}
    </div>
  );
}
