/*
 * Checks that gifts given by someone else in a live room are drawn in the viewer's page. Gifts are
 * given straight in the sandbox, and the page shows a banner and paints an effect on a canvas.
 * `watchEffects` samples both inside the page, because they pass quickly. The second test checks
 * the layering below the followed rooms and that an effect disappears when its room closes.
 */
import { expect, test } from 'vitest';
import { texts } from '#live_room/texts.ts';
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
  // The audience member gets plenty of coins, so that the price of repeated gifts does not stand
  // in the way.
  giver!.coins = 1_000_000;
  for (const name of ['摘星', '鲸落']) {
    const gift = rooms.gifts.find((one) => one.name === name)!;
    // Watching starts before the gift is given, or a short banner could be gone already.
    const seen = await watchEffects(person);
    const give = () => rooms.give(room, giver!, gift);
    // One gift goes out at once and another at each interval until something is painted. `finally`
    // stops the timer on a timeout too.
    give();
    const again = setInterval(give, GIVEN_AGAIN_MS);
    await expect
      .poll(() => seen.evaluate(({ drawnShare }) => drawnShare), { timeout: 60_000 })
      .toBeGreaterThan(0.05)
      .finally(() => clearInterval(again));
    expect(await seen.evaluate(({ banners }) => [...banners].join())).toMatch(new RegExp(`${name}.*×1`));
    // The next gift starts from a clean page: a canvas left over from this one would count for the
    // next watcher.
    await person.page.locator('.gift-animation canvas').first().waitFor({ state: 'detached' });
  }
});

test('large gifts play below the followed rooms, and end with the room', async () => {
  const application = await startApplication();
  const { rooms } = application.sandbox.world;
  const room = rooms.all[1]!;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  await person.taps(new RegExp(room.host.name));
  await page.getByRole('log').waitFor();
  const [giver] = room.audience;
  giver!.coins = 1_000_000;
  const gift = rooms.gifts.find(({ name }) => name === '星河')!;
  const effect = page.locator('.gift-animation canvas');
  for (let count = 0; count < 3; count++) rooms.give(room, giver!, gift);
  await effect.waitFor();
  await person.taps(new RegExp(`^${texts.tools}`));
  await person.taps(texts.followedRooms);
  const inFront = () =>
    page.getByRole('button', { name: texts.nextRoom }).evaluate((button) => {
      // `elementFromPoint` skips elements that take no pointer events, so the effect layer would
      // never be found and the check would pass even with gifts on top. The style is put back in
      // the same call.
      const gifts = document.querySelector<HTMLElement>('.room-gift-animation')!;
      gifts.style.pointerEvents = 'auto'; // only then it can be found here
      const { x, y } = button.getBoundingClientRect();
      const found = document.elementFromPoint(x + 5, y + 5);
      gifts.style.removeProperty('pointer-events');
      return button.contains(found);
    });
  await expect.poll(inFront).toBe(true);
  await person.goesBack();
  await effect.waitFor();
  rooms.close(room);
  await person.sees(texts.ended);
  // Counted once, without polling: by the time the end of the room is shown, the effect must be
  // gone.
  expect(await effect.count()).toBe(0);
});

/** Remembers the gift banners, and the largest painted share of an effect: both may be gone before the test looks. */
const watchEffects = ({ page }: Person) =>
  page.evaluateHandle(() => {
    // The handle refers to this living object, so each later `evaluate` on it reads what has been
    // gathered so far.
    const seen = { banners: new Set<string | null>(), drawnShare: 0 };
    const copy = new OffscreenCanvas(40, 70).getContext('2d', { willReadFrequently: true })!;
    const look = () => {
      for (const { textContent } of document.querySelectorAll('.gift-banner')) seen.banners.add(textContent);
      const canvas = document.querySelector<HTMLCanvasElement>('.gift-animation canvas');
      // Drawing from a canvas of zero width throws an error, which would end the loop.
      if (canvas && canvas.width > 0) {
        copy.clearRect(0, 0, 40, 70);
        copy.drawImage(canvas, 0, 0, 40, 70);
        const { data } = copy.getImageData(0, 0, 40, 70);
        // Pixels are four bytes with alpha last, so indexes 3, 7, 11 and so on are the alpha
        // values. The small copy has 2800 pixels: 700 painted ones give a share of 0.25, and the
        // test asks for more than 140.
        const painted = data.filter((value, at) => at % 4 === 3 && value > 20).length;
        seen.drawnShare = Math.max(seen.drawnShare, painted / (40 * 70));
      }
      // The loop goes on for as long as the page lives, and each call of `watchEffects` starts one
      // of its own with fresh records.
      setTimeout(look, 50);
    };
    look();
    return seen;
  });
