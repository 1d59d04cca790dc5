import { expect, test } from 'vitest';
import { type Person, startApplication } from './application.ts';

/** A busy machine leaves out effects that load too late. */
const GIVEN_AGAIN_MS = 10_000;

test('everyone in a live room sees the effects of gifts', async () => {
  const application = await startApplication();
  const { rooms } = application.sandbox.world;
  const room = rooms.all[1]!;
  const person = await application.person({ account: '13800000001' });
  await person.taps(new RegExp(room.host.name));
  await person.page.getByRole('log').waitFor();

  const [giver] = room.audience;
  giver!.coins = 1_000_000;
  for (const name of ['摘星', '鲸落']) {
    const gift = rooms.gifts.find((one) => one.name === name)!;
    const seen = await watchEffects(person);
    const give = () => rooms.give(room, giver!, gift);
    give();
    const again = setInterval(give, GIVEN_AGAIN_MS);
    await expect
      .poll(() => seen.evaluate(({ drawnShare }) => drawnShare), { timeout: 60_000 })
      .toBeGreaterThan(0.05)
      .finally(() => clearInterval(again));
    expect(await seen.evaluate(({ banners }) => [...banners].join())).toMatch(new RegExp(`${name}.*×1`));
    await person.page.locator('.gift-animation canvas').first().waitFor({ state: 'detached' });
  }
});

/** Remembers the gift banners, and the largest painted share of an effect: both may be gone before the test looks. */
const watchEffects = ({ page }: Person) =>
  page.evaluateHandle(() => {
    const seen = { banners: new Set<string | null>(), drawnShare: 0 };
    const copy = new OffscreenCanvas(40, 70).getContext('2d', { willReadFrequently: true })!;
    const look = () => {
      for (const { textContent } of document.querySelectorAll('.gift-banner')) seen.banners.add(textContent);
      const canvas = document.querySelector<HTMLCanvasElement>('.gift-animation canvas');
      if (canvas && canvas.width > 0) {
        copy.clearRect(0, 0, 40, 70);
        copy.drawImage(canvas, 0, 0, 40, 70);
        const { data } = copy.getImageData(0, 0, 40, 70);
        const painted = data.filter((value, at) => at % 4 === 3 && value > 20).length;
        seen.drawnShare = Math.max(seen.drawnShare, painted / (40 * 70));
      }
      setTimeout(look, 50);
    };
    look();
    return seen;
  });
