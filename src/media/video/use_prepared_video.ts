import { useEffect } from 'preact/hooks';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { VideoPlayerRegistry } from './video_player_registry.ts';

/** Loads a video before the view that will show it, so that it starts there at once. */
export function usePreparedVideo(address: string | null | undefined): void {
  const players = useHolder(VideoPlayerRegistry);
  useEffect(() => {
    if (!address) return;
    const host = { wantsVideo: true, wantsMuted: true };
    const player = players.acquire(host, address, address);
    const letGo = () => players.releasePlayer(host, player);
    if (player.media.phase.peek() !== 'opening') return letGo(); // it already plays elsewhere
    player.opened.catch(letGo); // the view tries again
    return letGo; // runs after the next frame, when the view holds the player
  }, [address]);
}
