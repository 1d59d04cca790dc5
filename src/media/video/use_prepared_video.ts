import { useEffect } from 'preact/hooks';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { VideoPlayerRegistry } from './video_player_registry.ts';

/** Opens a video, unseen and unheard, ahead of the view that will show it: there it begins at once. */
export function usePreparedVideo(address: string | null | undefined): void {
  const players = useHolder(VideoPlayerRegistry);
  useEffect(() => {
    if (!address) return;
    const host = { wantsVideo: true, wantsMuted: true };
    const player = players.acquire(host, address, address);
    const letGo = () => players.releasePlayer(host, player);
    if (player.media.phase.peek() !== 'opening') return letGo(); // it plays elsewhere, and is not at its beginning
    player.opened.catch(letGo); // the view tries it anew
    return letGo; // after the next frame: by then the view has it
  }, [address]);
}
