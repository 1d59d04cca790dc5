/*
 * Checks when ShownPlayer ends up with a player for a room, depending on how the request for the
 * room's record is answered. Each case scripts the answers in order, lets the first one arrive,
 * announces that the network is back and then compares the key of the player shown.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import { GatewayError } from '#net/gateway.ts';
import { refusal, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { findRoomVideo, ShownPlayer } from './shown_player.ts';
import type { VideoPlayer } from './video_player.ts';
import { VideoPlayerRegistry } from './video_player_registry.ts';

const record = (entryPrice: number | null) => ({ id: 'a', streamUrl: 'a.flv', entryPrice }) as PlaybackRecord;
const free = record(null);
const unreadable = new GatewayError('unreadable', 'no id');

test.each([
  ['a free room plays', [free], 'a'],
  ['a room that is not paid for stays still', [record(30)], undefined],
  ['a room that the service refuses is not asked for again', [refusal(404), free], undefined],
  ['a room whose record cannot be read is not asked for again', [unreadable, free], undefined],
  ['a room plays once the network is back', [unreachable(), free], 'a'],
])('%s', async (_, answers, expected) => {
  vi.useFakeTimers();
  const restored = new Emitter();
  // Stands in for a VideoPlayer with just a key and two methods that do nothing, so no video
  // element is needed.
  const player = (key: string) => ({ key, resume: async () => {}, dispose: async () => {} });
  const players = new VideoPlayerRegistry((key) => player(key) as unknown as VideoPlayer, restored);
  // Each request takes the next answer. Where a room must not be asked for again, the spare `free`
  // record would give the player `a` instead of undefined.
  const rest = answers.values();
  const fetchCachedRecord = async () => {
    const { value } = rest.next();
    if (value instanceof Error) throw value;
    return value as PlaybackRecord;
  };
  const find = () => findRoomVideo({ fetchCachedRecord }, 'a');
  const shown = releaseAfterTest(new ShownPlayer(releaseAfterTest(players), find, false));
  const resolved = shown.resolveMediaSource();
  // Lets the first answer be handled before the network's return is announced, so that the
  // announcement comes after the failure.
  await vi.advanceTimersByTimeAsync(0);
  restored.emit();
  await resolved;
  expect(shown.player.value?.key).toBe(expected);
});
