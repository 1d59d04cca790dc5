/*
 * Checks that the two pictures of a `ShareCard` load independently: one that hangs or fails does
 * not hold back the other.
 */
import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import type { HttpClient } from '#platform/platform.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { ShareCard } from './share_card.ts';

async function pictureFile(): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(9, 16);
  // A browser may refuse to encode an offscreen canvas that never got a context.
  canvas.getContext('2d');
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

/**
 * A null `body` makes the cover download answer 404. Sharing, camera roll and telemetry are left
 * out, since loading does not touch them.
 */
function open(body: Uint8Array | null, snapshot: Promise<Blob | null>): ShareCard {
  const http = { send: async () => ({ status: body ? 200 : 404, body }) } as unknown as HttpClient;
  const detail = new ValueHolder({
    coverUrl: 'https://a.example/cover.png',
    qrText: 'https://a.example/9001',
  });
  const room = { roomId: '9001', host: new ValueHolder(newUserProfile({ id: '7' })), detail };
  const needs = { room, snapshot, http } as unknown as ConstructorParameters<typeof ShareCard>[0];
  const card = releaseAfterTest(new ShareCard(needs));
  card.start();
  return card;
}

test('the cover does not wait for the video frame', async () => {
  // This snapshot never settles, so the background stays null and the card cannot become complete.
  const card = open(await pictureFile(), new Promise(() => {}));
  await expect.poll(() => card.content.value.cover).not.toBeNull();
  expect(card.complete.value).toBe(false);
});

test('without a cover the card still has the video frame', async () => {
  // The promise's executor runs at once, so `take` is already the real resolver when `open`
  // returns.
  let take = (_: Blob) => {};
  const card = open(
    null,
    new Promise((resolve) => {
      take = resolve;
    }),
  );
  // Waiting for a timer lets the pending promise steps run first, so the frame arrives after the
  // cover's failure.
  await new Promise((resolve) => setTimeout(resolve)); // the cover has failed by now, silently
  take(new Blob([(await pictureFile()) as Uint8Array<ArrayBuffer>]));
  await expect.poll(() => card.content.value.background).not.toBeNull();
});
