/*
 * Runs `VoiceClips` on fake players instead of audio elements. Each test gets the players by
 * address, to see which one sounds, and a set of addresses that refuse to play. Adding an address
 * to that set before a start makes the start fail.
 */
import { expect, test } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { type AudioPlayer, VoiceClips } from './voice_clips.ts';

function open() {
  const players = new Map<string, AudioPlayer & { sounds: boolean }>();
  const broken = new Set<string>();
  const clips = new VoiceClips((url) => {
    const player = {
      sounds: false,
      currentTime: 0,
      error: null as AudioPlayer['error'],
      onended: null as AudioPlayer['onended'],
      async play() {
        // The error stays on this player even after its address leaves `broken`, so from then on
        // only a newly opened player can sound.
        if (broken.has(url)) player.error = {} as MediaError;
        if (player.error) throw new Error('no sound');
        player.sounds = true;
      },
      pause() {
        player.sounds = false;
      },
    };
    players.set(url, player);
    return player;
  });
  return { clips: releaseAfterTest(clips), players, broken };
}

const clip = (url: string) => ({ url, seconds: 5 });
const [a, b] = [clip('a'), clip('b')];

test('one clip is heard at a time, each from its start', async () => {
  const { clips, players } = open();
  await clips.startVoiceClip(a);
  players.get('a')!.currentTime = 3;
  await clips.startVoiceClip(b);
  expect([clips.playing.value, players.get('a')!.sounds, players.get('b')!.sounds]).toEqual([b, false, true]);
  const another = clip('a');
  await clips.startVoiceClip(another);
  // Both clips have address 'a', so the player is reused: there are still two, and the position
  // went from 3 back to 0.
  expect([players.size, players.get('a')!.currentTime]).toEqual([2, 0]);
  expect(clips.playing.value).toBe(another);
  // `VoiceClips` has set this handler itself; calling it plays the part of the browser when a
  // recording ends.
  players.get('a')!.onended!.call({} as GlobalEventHandlers, {} as Event);
  expect(clips.playing.value).toBeNull();
});

test('a clip that cannot be played is heard nowhere, and may be heard the next time', async () => {
  const { clips, players, broken } = open();
  broken.add(a.url);
  await expect(clips.startVoiceClip(a)).rejects.toThrow('no sound');
  expect(clips.playing.value).toBeNull();
  broken.clear();
  // The first player still has its error, so this start opens a second one, which takes its place
  // in the map.
  await clips.startVoiceClip(a);
  expect(players.get(a.url)!.sounds).toBe(true);
});
