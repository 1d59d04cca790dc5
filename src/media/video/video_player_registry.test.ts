/*
 * Checks how views share, mute, pause and end players, without any media: `player` makes plain
 * objects whose methods are spies. Each call of it returns a new object, so two identical results
 * of `acquire` prove sharing. Sound follows `activeScope`, which the tests set directly or through
 * claims.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { VideoPlayerRegistry } from './video_player_registry.ts';

const player = (key: string, source: string) => ({
  key,
  source,
  isLiveSource: source.startsWith('live:'),
  cutRetryWait: vi.fn(),
  resume: vi.fn(async () => {}),
  pause: vi.fn(async () => {}),
  setVideoEnabled: vi.fn(),
  setMuted: vi.fn(),
  dispose: vi.fn(async () => {}),
});

test('shares a player between views, mutes it outside the screen in front, ends it with the last view', () => {
  const registry = new VideoPlayerRegistry(player, new Emitter());
  const tile = { wantsVideo: true, wantsMuted: true };
  const full = { wantsVideo: false, wantsMuted: false };
  const shared = registry.acquire(tile, 'room', 'live:a');
  // The second source is ignored because the key matches. With no active scope the player is
  // muted; once the scope is 'room', one host that wants sound is enough to unmute it.
  expect(registry.acquire(full, 'room', 'live:other')).toBe(shared);
  expect(registry.shouldMute(shared)).toBe(true);
  registry.activeScope.value = 'room';
  expect(shared.setMuted).toHaveBeenLastCalledWith(false);
  registry.releasePlayer(full, shared);
  expect(shared.setMuted).toHaveBeenLastCalledWith(true);
  registry.releasePlayer(tile, shared);
  // A second release finds the player no longer registered and returns, so `dispose` runs once.
  registry.releasePlayer(tile, shared);
  expect(shared.dispose).toHaveBeenCalledOnce();
  registry.release();
});

test('the page in front has sound, even when the one below shows the same video', () => {
  const registry = new VideoPlayerRegistry(player, new Emitter());
  const leaveList = registry.bringToFront('a');
  const leaveRoom = registry.bringToFront('a');
  const leaveVideo = registry.bringToFront('b');
  // Claims are removed by identity, not by key: of a, a, b the middle one goes, and b stays in
  // front.
  leaveRoom();
  expect(registry.activeScope.value).toBe('b');
  leaveVideo();
  expect(registry.activeScope.value).toBe('a');
  leaveList();
  expect(registry.activeScope.value).toBeNull();
  registry.release();
});

test('a player pauses once all of its views are out of sight or gone', () => {
  const registry = new VideoPlayerRegistry(player, new Emitter());
  const covered = { wantsVideo: true, wantsMuted: true, away: true };
  const inFront = { wantsVideo: true, wantsMuted: false };
  const shared = registry.acquire(covered, 'room', 'live:a');
  registry.acquire(inFront, 'room', 'live:a');
  // `inFront` has no `away`, which counts as in sight and keeps the player running.
  registry.pauseUnseen(shared);
  expect(shared.pause).not.toHaveBeenCalled();
  registry.releasePlayer(inFront, shared);
  expect(shared.pause).toHaveBeenCalledOnce();
  registry.release();
});

test('during a call no page has sound, not even a later one', () => {
  const registry = new VideoPlayerRegistry(player, new Emitter());
  registry.bringToFront('a');
  const hangUp = registry.silence();
  // The claim of b is recorded although silence wins from any position in the list, so b gets the
  // sound after `hangUp` without asking again.
  registry.bringToFront('b');
  expect(registry.activeScope.value).toBeNull();
  hangUp();
  expect(registry.activeScope.value).toBe('b');
  registry.release();
});

test('reopens live players when the network returns, and disposes of all players with itself', () => {
  const restored = new Emitter();
  const registry = new VideoPlayerRegistry(player, restored);
  const host = { wantsVideo: true, wantsMuted: false };
  const [live, recorded] = [registry.acquire(host, 'a', 'live:a'), registry.acquire(host, 'b', 'https://b')];
  restored.emit();
  expect([live.cutRetryWait, recorded.cutRetryWait].map((call) => vi.mocked(call).mock.calls.length)).toEqual(
    [1, 0],
  );
  // Releasing also ends the listening for the network, so the second emit reaches no one.
  registry.release();
  restored.emit();
  expect([live.dispose, recorded.dispose].map((call) => vi.mocked(call).mock.calls.length)).toEqual([1, 1]);
  expect(restored.listened).toBe(false);
});
