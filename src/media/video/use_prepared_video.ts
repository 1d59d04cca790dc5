import { useEffect } from 'preact/hooks';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { VideoPlayerRegistry } from './video_player_registry.ts';

/**
 * Keeps a video open, but still, as long as the page that will show it is near: its `VideoView` starts at once, and goes
 * on where the person left it.
 */
export function usePreparedVideo(address: string | null | undefined, key = address): void {
  const players = useHolder(VideoPlayerRegistry);
  useEffect(() => {
    if (!address || !key) return;
    const host = { wantsVideo: true, wantsMuted: true, away: true };
    const player = players.acquire(host, key, address);
    const letGo = () => players.releasePlayer(host, player);
    // A failed player stays closed: the view must get another one when it tries again.
    const stop = player.media.phase.subscribe((phase) => phase === 'failed' && letGo());
    return () => {
      stop();
      letGo();
    };
  }, [address, key]);
}
