/*
 * Checks that useRoomVideo lets go of its player when the room is reported as removed, although
 * the component still asks it to play. Fakes stand in for the player and the room list, and the
 * removal is triggered by emitting a batch of ids by hand.
 */
import { expect, test } from 'vitest';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { Emitter } from '#core/emitter.ts';
import { HolderScope } from '#core/holder_scope.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { useRoomVideo } from './use_room_video.ts';

test('the player of a room ends with the room, even while it is in sight', async () => {
  const disposed: string[] = [];
  // Has just the members this test needs; dispose records the key, so the list shows which players
  // ended and in what order.
  const player = (key: string) => ({
    key,
    resume: async () => {},
    setMuted: () => {},
    dispose: async () => void disposed.push(key),
  });
  const players = new VideoPlayerRegistry((key) => player(key) as unknown as VideoPlayer, new Emitter());
  const removedBatchEvents = new Emitter<readonly string[]>();
  const fetchCachedRecord = async (id: string) => ({ id, streamUrl: 'a stream', entryPrice: null });
  const holders = releaseAfterTest(new HolderScope())
    .provide(VideoPlayerRegistry, () => players)
    .lend(RemovableListState, { removedBatchEvents, fetchCachedRecord } as unknown as RemovableListState);
  const Room = () => <p>{useRoomVideo('9001', { plays: true }) ? 'playing' : 'still'}</p>;
  const view = render(
    <HolderProvider scope={holders}>
      <Room />
    </HolderProvider>,
  );
  await expect.element(view.getByText('playing')).toBeVisible();
  // A batch without this room must leave the player alone. Without this step, a hook that reacted
  // to every batch would pass as well.
  removedBatchEvents.emit(['9002']);
  expect(disposed).toEqual([]);
  removedBatchEvents.emit(['9001', '9002']);
  await expect.element(view.getByText('still')).toBeVisible();
  // Exactly one entry: 9002 was in the batch too but never had a player, and 9001 must not be
  // disposed twice.
  expect(disposed).toEqual(['9001']);
});
