import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApplication } from './application.ts';

test('everyone in a live room sees the effects of gifts', async () => {
  const application = await startApplication();
  const { rooms } = application.sandbox.world;
  const room = rooms.all[1]!;
  const person = await application.person({ account: '13800000001' });
  await person.taps(new RegExp(room.host.name));
  await person.page.getByRole('log').waitFor();

  const [giver] = room.audience;
  giver!.coins = 100_000;
  const canvas = person.page.locator('.gift-animation canvas').first();
  for (const name of ['摘星', '鲸落']) {
    const gift = rooms.gifts.find((one) => one.name === name)!;
    rooms.give(room, giver!, gift);
    await person.page.locator('.gift-banner', { hasText: name }).getByText('×1').waitFor();
    await canvas.waitFor();
    await expect.poll(() => drawnShareOf(canvas)).toBeGreaterThan(0.05);
    await canvas.waitFor({ state: 'detached' });
  }
});

/** The share of a canvas that is painted. */
function drawnShareOf(canvas: Locator): Promise<number> {
  return canvas.evaluate((element) => {
    const copy = new OffscreenCanvas(40, 70).getContext('2d')!;
    copy.drawImage(element as HTMLCanvasElement, 0, 0, 40, 70);
    const { data } = copy.getImageData(0, 0, 40, 70);
    return data.filter((value, at) => at % 4 === 3 && value > 20).length / (40 * 70);
  });
}
