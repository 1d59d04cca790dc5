/*
 * Four journeys take the posts and the series through purchase and playback in a real page. Each
 * starts an application of its own and arranges the sandbox's world, in most cases before the
 * person opens the page. Taps on the page then alternate with changes behind its back: coins,
 * prices, new posts, refused or late answers. Results are checked on both sides, on the screen and
 * in the world's own objects, which the tests hold by reference. Where the world may change a
 * little later than the page, the check is polled.
 */
import { expect, test } from 'vitest';
import { texts as account } from '#account/texts.ts';
import { itemRequests as wire } from '#account/wire.ts';
import { fillText } from '#core/text_table.ts';
import { texts as coins } from '#gifts/coins/texts.ts';
import { texts as home } from '#screens/home/texts.ts';
import { texts as items } from '#screens/items/texts.ts';
import { texts as series } from '#screens/series/texts.ts';
import { seriesViewWire } from '#screens/series/wire.ts';
import { texts as kit } from '#ui_kit/texts.ts';
import { startApplication } from './application.ts';

/**
 * The beginning of a post's text. It finds the post in the world by prefix, and its card on the
 * page by the same words.
 */
const LOCKED = '荷叶做了新杯子的样子';

test('a paid item opens for coins and stays open', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const own = world.people.find('10001')!;
  const post = world.posts.all.find(({ text }) => text.startsWith(LOCKED))!;
  // The post is moved within the same array. It has to be taken out before it is put in front, or
  // the list would hold it twice.
  world.posts.all.splice(world.posts.all.indexOf(post), 1);
  world.posts.all.unshift(post);
  // One coin too few, so the first attempt must end with the message about the balance.
  own.coins = post.price - 1;

  await person.sees(home.live); // waits for this tab's badge, which moves the other tabs
  await person.taps(home.items);
  await person.taps(person.page.getByText(LOCKED).first());
  await person.taps(items.unlock);
  await person.sees('余额不足');
  await person.goesBack();
  // Enough for the price shown so far. The refusal set up next is therefore the only reason why
  // the second attempt fails.
  own.coins = post.price + 5;
  // The 1 at the end limits the refusal to one request: the tap after it gets a different answer
  // although nothing is reset.
  application.sandbox.switches.refuse(wire.unlockPath, 500, '暂时不能解锁', 1);
  await person.taps(items.unlock);
  await person.sees('暂时不能解锁');
  application.sandbox.switches.raisePrices(2);
  // The doubled price is affordable from the start, so the third attempt can fail only because the
  // page still offers the old one. With a price of 30 the person has 65 coins, keeps 65 after that
  // tap, and has 5 after the next.
  own.coins = 2 * post.price + 5;
  await person.taps(items.unlock);
  await person.sees(fillText(account.priceChanged, { price: 2 * post.price }));
  await person.sees(fillText(items.price, { price: 2 * post.price }));
  // A changed price is shown first and charged only after another tap, so no coin may be gone yet.
  expect(own.coins).toBe(2 * post.price + 5);
  await person.taps(items.unlock);
  await person.doesNotSee(items.unlock);
  await expect.poll(() => own.coins).toBe(5);

  await person.goesBack();
  // Without a count the refusal stays in force until the call with 0 below ends it.
  application.sandbox.switches.refuse(wire.openPath, 500, '请稍后再试');
  await person.taps(person.page.getByText(LOCKED).first());
  // The author is shown although opening failed, and the failure is reported beside the post
  // instead of replacing it.
  await person.sees(post.author.name);
  await person.sees('请稍后再试');
  await person.sees(kit.moreFailed);
  application.sandbox.switches.refuse(wire.openPath, 500, '', 0);
  await person.sleeps(1); // as a tap on the message would, the next look tries again
  // The video appears without another payment, which shows that the purchase outlasted both
  // leaving the post and the failed request.
  await person.page.locator('.item-viewer video').first().waitFor();
  await person.doesNotSee(items.unlock);
});

test('the post that is paid for is the one that was opened, also when newer ones arrive meanwhile', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const viewer = world.accounts.find('13800000001')!.person;
  const wanted = world.posts.all.find(({ text }) => text.startsWith(LOCKED))!;
  world.posts.all.splice(world.posts.all.indexOf(wanted), 1);
  world.posts.all.unshift(wanted);
  const person = await application.person({ account: '13800000001' });
  await person.sees(home.live); // waits for this tab's badge, which moves the other tabs
  await person.taps(home.items);
  // A locator looks the element up anew at each use, so the later tap finds this card wherever the
  // reloaded list has put it.
  const cover = person.page.getByText(LOCKED).first();
  await cover.waitFor();
  viewer.coins = 1000;
  // These come after the page has drawn its list, so the positions on the page and in the service
  // no longer agree.
  for (const text of ['刚发的第一条', '刚发的第二条', '刚发的第三条']) {
    world.posts.add({ author: wanted.author, text, price: 300 });
  }
  // The delay has to be set before the list loads again. It leaves time to open the post while the
  // newer list is still on its way.
  switches.delay(wire.allPath, 2000);
  await person.sleeps(120); // so that the list loads again
  await person.taps(cover);
  // Attached is enough, because the opened post covers the list. Without this wait the payment
  // could come before the new posts, and the case would not be tested.
  await person.page.getByText('刚发的第三条').first().waitFor({ state: 'attached' });
  await person.taps(items.unlock);
  await expect.poll(() => viewer.coins).toBe(1000 - wanted.price);
  // The balance alone would not tell which post was paid for if prices were equal. This names the
  // post.
  expect(wanted.paidBy.has(viewer)).toBe(true);
});

test('a series continues with the clip watched last', async () => {
  const application = await startApplication();
  const { accounts, series: library } = application.sandbox.world;
  const viewer = accounts.find('13800000001')!.person;
  const person = await application.person({ account: '13800000001' });
  await person.taps(home.collections);
  await person.taps(/^雨夜出租车/);
  await person.sees('第一位乘客');
  const phone = person.page.viewportSize()!;
  await person.page.setViewportSize({ width: 375, height: 667 }); // too low for the whole clip
  // The clip has to fill the whole width of 375 even though the window is too low to show all of
  // it.
  await expect.poll(async () => (await person.page.locator('video').boundingBox())?.width).toBe(375);
  await person.page.setViewportSize(phone);
  library.all.find(({ title }) => title === '雨夜出租车')!.limitedIsOver = true; // the third clip was free until now
  await person.taps(person.page.locator('.series-bar'));
  await person.taps(/遗失的伞/);
  // The button's name holds more than these words, among it the price, so it is matched by a
  // pattern.
  const clip = person.page.getByRole('button', { name: new RegExp(series.unlockClip) });
  await clip.waitFor();
  application.sandbox.switches.raisePrices(2);
  viewer.coins = 1000;
  // This tap still offers the old price of 60. The doubled price of 120 is only reported, and the
  // pattern of the next tap waits until the button itself shows 120. One payment leaves 1000 - 120
  // = 880.
  await person.taps(clip);
  await person.sees(fillText(account.priceChanged, { price: 120 }));
  await person.taps(new RegExp(`${series.unlockClip}.*120`));
  await expect.poll(() => viewer.coins).toBe(880);
  await person.sees('第3集'); // the first clip's video is gone now
  // A locator must match exactly one element here, which holds only once the first clip's video
  // has gone. Playing makes the third clip the one watched last, and its title is expected when
  // the series opens again.
  await person.page.locator('video').evaluate((video: HTMLVideoElement) => video.play());
  await person.goesBack();
  await person.taps(/^雨夜出租车/);
  await person.sees('遗失的伞');

  await person.taps(person.page.locator('.series-bar'));
  await person.sees(series.lastWatched);
  // The event is sent by hand, so the clip need not be played to its end. It arrives while the
  // list of clips is open.
  await person.page.locator('video').dispatchEvent('ended');
  const third = person.page.locator('.clip-page', { hasText: '第3集' });
  expect((await third.boundingBox())?.y).toBeGreaterThanOrEqual(0); // the next clip waits until the list is closed
  await person.taps(/同一个地址/);
  // With no coins, the attempt to unlock must lead to the purchase sheet, and Back must lead from
  // there to the clip again.
  viewer.coins = 0;
  await person.taps(new RegExp(series.unlockSeries));
  await person.sees(coins.buyCoins); // the purchase sheet over the clip
  await person.goesBack();
  viewer.coins = 1000;
  await person.taps(series.unlock);
  // Set before the series is paid for, so the clips that it unlocks arrive late and the swipe
  // below can reach one that is still loading.
  application.sandbox.switches.delay(seriesViewWire.clipPath, 2000);
  await person.taps(new RegExp(series.unlockSeries));
  await person.sees(series.unlocked);
  // Wheel events go to whatever lies under the pointer, so it is placed over the clip first.
  await person.page.mouse.move(200, 400);
  await person.turnsWheel(300); // to a clip that was locked until now
  await person.sees('天亮以前');
  // Neighbouring clips may have pages, but just one of them may hold a video.
  await expect.poll(() => person.page.locator('.clip-page video').count()).toBe(1);
  await person.doesNotSee(series.locked);
});

test('a clip and a post go on where a swipe has left them', async () => {
  const application = await startApplication();
  const { posts } = application.sandbox.world;
  // Posts with a video come first: for one with a video before one without, the result is 0 - 1 =
  // -1. The sort changes the world's own array before the page loads it, so the first entry can be
  // opened below as a post that plays.
  posts.all.sort((a, b) => Number(b.video !== null) - Number(a.video !== null));
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  const turnAwayAndBack = async () => {
    // The mark is set on the element itself. If the page built a new video on the way back, the
    // mark would be missing and the wait for it would fail.
    const left = page.locator('video[data-left]');
    await page.locator('video').evaluate((video: HTMLVideoElement) => {
      video.dataset['left'] = '';
      video.currentTime = 2;
      video.playbackRate = 0.1; // keeps it from ending
    });
    await page.mouse.move(200, 400);
    await person.turnsWheel(300);
    await left.waitFor({ state: 'hidden' });
    expect(await left.evaluate((video: HTMLVideoElement) => video.paused)).toBe(true);
    await person.turnsWheel(-300);
    await left.waitFor();
    await expect.poll(() => left.evaluate((video: HTMLVideoElement) => video.paused)).toBe(false);
    // At a tenth of the speed, ten seconds add only one to the position. A value below 2 would
    // mean that the clip had started again.
    expect(await left.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThanOrEqual(2);
  };
  await person.taps(home.collections);
  await person.taps(/^雨夜出租车/);
  await turnAwayAndBack();
  await person.goesBack();
  await person.taps(home.discover);
  await person.taps(home.items);
  await person.taps(page.getByText(posts.all[0]!.text).first());
  await turnAwayAndBack();
});
