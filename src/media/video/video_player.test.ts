/*
 * Drives a real `VideoPlayer` against media whose attempts to open succeed or fail as each test
 * lists them. The player starts opening in its constructor, so `media.opened` is already 1 when
 * `open` returns. Fake timers replace the clock, so retry waits and the limit on the first picture
 * pass only when a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { StreamData } from './flv_reader.ts';
import type { MediaPhase, VideoSize } from './media_player.ts';
import { VideoPlayer } from './video_player.ts';

/** Media that opens when the test says so. */
class Media {
  readonly data = new Emitter<StreamData>();
  readonly phase = new ValueHolder<MediaPhase>('opening');
  readonly size = new ValueHolder<VideoSize | null>(null);
  readonly calls: string[] = [];
  /**
   * One result per call of `prepare`, in order: an error fails that attempt, while null or an
   * empty list lets it succeed.
   */
  answers: (Error | null)[] = [];
  opened = 0;

  async prepare() {
    this.opened++;
    const failure = this.answers.shift();
    this.phase.value = failure ? 'failed' : 'ready';
    if (failure) throw failure;
  }
  play = () => void this.calls.push('play');
  pause = () => void this.calls.push('pause');
  setMuted = (muted: boolean) => void this.calls.push(muted ? 'muted' : 'heard');
  setPictureShown() {}
  takePicture = async () => null;
  release() {}
}

const LIVE = 'rtmp://live.example/room/1';
const lost = new Error('lost');

function open(source: string, ...answers: (Error | null)[]) {
  const media = new Media();
  media.answers = answers;
  return { media, player: new VideoPlayer('a', source, media) };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('only the last of several requests takes effect once the video is open', async () => {
  const { media, player } = open('https://a.example/film.mp4');
  // Both requests are made before the opening ends. `pause` sets the flag that the waiting
  // `resume` checks afterwards, so `play` is not called.
  const requests = [player.resume({ muted: true }), player.pause()];
  await Promise.all(requests);
  expect(media.calls).not.toContain('play');
  await player.resume();
  expect(media.calls.slice(-2)).toEqual(['heard', 'play']);
  await player.dispose();
});

test('a film that cannot be opened reports the failure and stays closed', async () => {
  const { media, player } = open('https://a.example/film.mp4', lost);
  await expect(player.opened).rejects.toBe(lost);
  await player.finished;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(media.opened).toBe(1);
  await player.dispose();
});

test('a live stream is retried every five seconds until it opens, and at once when the network returns', async () => {
  // Attempts come at 0 and 5000 ms, the third right after `cutRetryWait`, and the fourth five
  // seconds later, when the list is empty and it succeeds.
  const { media, player } = open(LIVE, lost, lost, lost);
  await vi.advanceTimersByTimeAsync(4999);
  expect(media.opened).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(media.opened).toBe(2);
  player.cutRetryWait();
  await vi.advanceTimersByTimeAsync(0);
  expect(media.opened).toBe(3);
  await vi.advanceTimersByTimeAsync(5000);
  await player.opened;
  await player.dispose();
});

test('a live stream that sends nothing is opened again', async () => {
  const { media, player } = open(LIVE, lost);
  // The queued error was used up in the constructor; attempts from here on never settle. The
  // second starts at 5 s and is given up at 20 s, the third starts at 25 s.
  media.prepare = async () => {
    media.opened++;
    await new Promise(() => {});
  };
  await vi.advanceTimersByTimeAsync(5000 + 15_000 + 5000);
  expect([media.opened, player.hasOpened]).toEqual([3, false]);
  // The third attempt still runs out at 40 s, but after the wait, at 45 s, the player finds the
  // phase 'ready' and goes on without another `prepare`.
  media.phase.value = 'ready'; // the stream opens after all
  await vi.advanceTimersByTimeAsync(15_000 + 5000);
  expect([media.opened, player.hasOpened]).toEqual([3, true]);
  await player.dispose();
});

test.each([
  ['ended', 2],
  ['failed', 2],
  ['stalled', 2],
  ['stalled, then goes on by itself', 1],
])('a live stream that has %s', async (what, opened) => {
  const { media, player } = open(LIVE);
  await player.opened;
  media.phase.value = what.split(',')[0] as MediaPhase;
  if (what.includes(',')) media.phase.value = 'ready';
  await vi.advanceTimersByTimeAsync(5000);
  expect(media.opened).toBe(opened);
  await player.dispose();
});

test('disposing during the wait for a retry takes effect at once', async () => {
  const { media, player } = open(LIVE, lost);
  await vi.advanceTimersByTimeAsync(100);
  // Nothing advances the clock here, so this await would hang if `dispose` did not end the wait
  // itself. It also resolves `opened`, though the stream never opened.
  await player.dispose();
  await player.opened;
  expect(media.opened).toBe(1);
});

test('emits the data messages of a stream, and repeats one only after a while', async () => {
  const { media, player } = open(LIVE);
  const received: unknown[] = [];
  player.dataMessages.listen((message) => received.push(message));
  const send = (text: string, payloadType = 108) =>
    media.data.emit({ payloadType, bytes: new TextEncoder().encode(text) });
  // Of these four sends only the first gets through: then come a repeat, another payload type and
  // a text without a closing brace. After 5000 ms the same JSON counts as new.
  send('..{"a":1}..');
  send('..{"a":1}..');
  send('{"a":5}', 5);
  send('{"a":');
  expect(received).toEqual([{ a: 1 }]);
  await vi.advanceTimersByTimeAsync(5000);
  send('{"a":1}');
  expect(received).toHaveLength(2);
  await player.dispose();
});
