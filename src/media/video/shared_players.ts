/*
 * Decides from a source's address how it is played, and hands the registry a function that builds
 * the matching player. A live address is first turned into its playable URL and gets the live
 * opener; other sources go unchanged to MediaPlayer's default opener.
 */
import type { Events } from '#core/emitter.ts';
import type { AppConfig } from '#data/app_config.ts';
import { testHosts } from '#data/web_address.ts';
import { isLiveAddress, liveStreamUrl } from './live_address.ts';
import { MediaPlayer } from './media_player.ts';
import type { OpenSource } from './open_source.ts';
import { VideoPlayer } from './video_player.ts';
import { VideoPlayerRegistry } from './video_player_registry.ts';

/** Loads the library for live streams on first use. */
const openLiveStream: OpenSource = async (...source) => {
  // A static import would load mpegts.js together with this module. Later calls get the module
  // already loaded.
  const stream = await import('./live_stream.ts');
  return stream.openLiveStream(...source);
};

/** Creates the application's registry of players, for films and live streams. */
export function sharedPlayers(
  config: Pick<AppConfig, 'development' | 'services'>,
  networkRestored: Events,
): VideoPlayerRegistry {
  const openMedia = (source: string) =>
    isLiveAddress(source)
      ? new MediaPlayer(liveStreamUrl(source, testHosts(config)), openLiveStream)
      : new MediaPlayer(source);
  return new VideoPlayerRegistry(
    (key, source) => new VideoPlayer(key, source, openMedia(source)),
    networkRestored,
  );
}
