import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { fillText } from '#core/text_table.ts';
import { texts as transferTexts } from '#media/transfers/texts.ts';
import { transferRequests } from '#media/transfers/wire.ts';
import { STORAGE_PATH } from '#sandbox/storage/object_storage.ts';
import { texts } from '#screens/creation/texts.ts';
import { seriesWire } from '#screens/creation/wire.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as seriesTexts } from '#screens/series/texts.ts';
import { texts as uiTexts } from '#ui_kit/texts.ts';
import { type Person, startApplication } from './application.ts';

const ACCOUNT = '13800000002';

const mediaFile = (path: string) => fileURLToPath(new URL(`../sandbox/media/files/${path}`, import.meta.url));

/** Taps a control that opens the phone's files, and chooses one. */
async function picks(person: Person, button: string, path: string): Promise<void> {
  const choosing = person.page.waitForEvent('filechooser');
  await person.taps(button);
  await (await choosing).setFiles(mediaFile(path));
}

test('a new series gets its first clip even if the application is closed during the upload', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const person = await application.person({ account: ACCOUNT });
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.create);
  const choosing = person.page.waitForEvent('filechooser');
  await person.taps(texts.seriesCover);
  await person.goesBack();
  await person.taps(uiTexts.accept);
  await person.taps(seriesTexts.create);
  await (await choosing).setFiles(mediaFile('photos/lotus.webp')); // for the page that has gone
  await picks(person, texts.seriesCover, 'photos/city_night.webp');
  await person.taps(texts.done);
  await person.writes(texts.seriesTitle, '夜班司机');
  await person.page.keyboard.press('Enter');
  expect(await person.page.locator('input:focus').count(), 'Enter closes the keyboard').toBe(0);
  await person.goesBack(); // asks first
  await person.taps(texts.cancel);
  await person.sees(texts.changeCover); // the cover is uploaded
  await person.taps(texts.nextStep);
  await person.writes(texts.wholePrice, '500');
  await person.writes(texts.clipPrice, '50');
  await person.writes(texts.freeClips, '1');
  await person.page.keyboard.press('Enter');
  expect(await person.page.locator('input:focus').count(), 'no keyboard covers the button').toBe(0);
  await person.taps(texts.makeSeries);
  await person.taps(texts.addNow);

  await person.taps(texts.uploadClip);
  await picks(person, texts.addVideo, 'videos/koi.mp4');
  await person.sees(texts.cover);
  await person.writes(texts.description, '凌晨两点');
  switches.refuse(STORAGE_PATH, 503, 'not now');
  await person.taps(texts.startUpload);
  await expect.poll(() => switches.count(STORAGE_PATH)).toBeGreaterThan(2);
  await person.reopens();
  switches.reset();

  world.series.reviewMs = 0;
  await person.sees(homeTexts.collections); // the upload resumes by itself
  const [series] = world.series.by(world.accounts.find(ACCOUNT)!.person);
  await expect.poll(() => series?.clips.map(({ title }) => title)).toEqual(['凌晨两点']);
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  await person.taps('夜班司机');
  await person.sees('第1集 凌晨两点');
  await person.sees(texts.free);

  const holdsClip = () => person.page.getByText('第1集 凌晨两点').click({ delay: 800 });
  await holdsClip();
  await person.taps(texts.cancel);
  await holdsClip();
  expect(series?.clips).toHaveLength(1);
  await person.taps(uiTexts.accept);
  await person.sees(texts.noClips);
  expect(series?.clips).toEqual([]);
});

test('a clip can be edited by touch, and is kept if the application closes while preparing it', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const owner = world.accounts.find(ACCOUNT)!.person;
  const cover = world.people.all[0]!.avatarUrl;
  const about = { title: '夜班司机', description: '', wholePrice: 500, clipPrice: 50, freeClips: 1 };
  world.series.create(owner, { ...about, coverUrl: cover });
  const person = await application.person({ account: ACCOUNT });
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  await person.taps('夜班司机');
  await person.taps(texts.uploadClip);
  await picks(person, texts.addVideo, 'videos/koi.mp4');
  const words = await person.page.getByText(texts.cover, { exact: true }).boundingBox();
  await person.page.touchscreen.tap(words!.x + words!.width / 2, words!.y + words!.height / 2);
  await person.taps(texts.done);
  await picks(person, texts.changeVideo, 'videos/lanterns.mp4');
  await person.writes(texts.description, '凌晨两点');
  await person.goesBack(); // asks first
  await person.taps(texts.cancel);
  await person.page.evaluate(() => {
    const { slice } = Blob.prototype;
    Blob.prototype.slice = function (...range) {
      const piece = slice.apply(this, range);
      const stalls = this.type.startsWith('video/'); // like a large file, which takes long to copy
      return stalls ? Object.assign(piece, { arrayBuffer: () => new Promise(() => {}) }) : piece;
    };
  });
  await person.taps(texts.startUpload);
  await person.taps(fillText(texts.clipsOnTheirWay, { count: 1 }));
  await person.sees(texts.preparing);
  await person.reopens();

  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  await person.taps('夜班司机');
  await person.taps(fillText(texts.clipsStopped, { count: 1 }));
  await person.sees('凌晨两点');
  await person.sees(transferTexts.videoMissing);
  await person.taps(fillText(texts.retryTransfer, { title: '凌晨两点' }));
  await person.sees(transferTexts.videoMissing);
  await person.taps(fillText(texts.removeTransfer, { title: '凌晨两点' }));
  await person.taps(texts.cancel);
  await person.taps(fillText(texts.removeTransfer, { title: '凌晨两点' }));
  await person.taps(uiTexts.accept);
  await person.sees(texts.noTransfers);
});

test('the forms for a series and for a clip are there again after the service has ended the session', async () => {
  const application = await startApplication();
  const { realtime, sessions, switches, world } = application.sandbox;
  const owner = world.accounts.find(ACCOUNT)!.person;
  const about = { title: '夜班司机', description: '', wholePrice: 500, clipPrice: 50, freeClips: 1 };
  world.series.create(owner, { ...about, coverUrl: owner.avatarUrl });
  const person = await application.person({ account: ACCOUNT });
  const signsInAgain = async () => {
    sessions.closeAll(owner);
    realtime.tokens.changeKey();
    realtime.cut();
    await person.sees('登录已失效，请重新登录');
    await person.signsIn(ACCOUNT, 'lantern2');
  };
  const written = (field: string) => person.page.getByLabel(field, { exact: true }).inputValue();

  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.create);
  await person.writes(texts.seriesText, '凌晨的城市里，他们只开慢车');
  await signsInAgain();
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.create);
  expect(await written(texts.seriesText)).toBe('凌晨的城市里，他们只开慢车');
  await person.goesBack();
  await person.taps(uiTexts.accept); // gives it up
  await person.taps(seriesTexts.create);
  expect(await written(texts.seriesText)).toBe('');

  switches.arriveLate(STORAGE_PATH, 3000);
  await picks(person, texts.seriesCover, 'photos/city_night.webp');
  await person.taps(texts.done);
  await person.writes(texts.seriesTitle, '慢车');
  await signsInAgain(); // during the upload
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.create);
  await person.sees(texts.changeCover);
  await person.taps(texts.nextStep);
  await person.writes(texts.wholePrice, '500');
  await person.writes(texts.clipPrice, '50');
  await person.writes(texts.freeClips, '1');
  await person.taps(texts.makeSeries);
  await person.sees(texts.seriesMade);
  await signsInAgain();
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.create);
  expect(await written(texts.seriesTitle), 'the series is made').toBe('');
  await person.goesBack();
  await person.taps(uiTexts.accept);

  const addsClip = async () => {
    await person.taps(seriesTexts.mySeries);
    await person.taps('夜班司机');
    await person.taps(texts.uploadClip);
  };
  await addsClip();
  await picks(person, texts.addVideo, 'videos/koi.mp4');
  await person.writes(texts.description, '凌晨两点');
  await signsInAgain();
  await person.taps(homeTexts.collections);
  await addsClip();
  expect(await written(texts.description)).toBe('凌晨两点');
  await person.sees(texts.cover);
});

test('a new title and a new order of clips are not lost by a refusal, Back or Cancel', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const [series] = world.series.by(world.accounts.find('13800000001')!.person);
  const [first, second] = series!.clips.map(({ title }) => title);
  const person = await application.person({ account: '13800000001' });
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  await person.taps(series!.title);

  switches.refuse(seriesWire.renameClipPath, 1, '暂时不能修改', 1);
  await person.taps(fillText(texts.renameThisClip, { title: `第1集 ${first}` }));
  await person.writes(texts.renameClip, '第一盏灯');
  await person.goesBack(); // asks first
  await person.taps(texts.cancel);
  await person.taps(texts.save);
  await person.sees('暂时不能修改');
  await person.taps(person.page.locator('.layer-barrier').last()); // above the sheet
  await person.sees(texts.askLeaveEditor);
  await person.taps(texts.cancel);
  await person.taps(texts.save); // the new title is still in the field
  await person.sees('第1集 第一盏灯');

  await person.taps(texts.arrange);
  const handle = person.page.getByRole('button', { name: fillText(texts.moveClip, { title: '第一盏灯' }) });
  await handle.press('ArrowDown');
  await person.goesBack();
  await person.sees(texts.askLeaveOrder);
  await person.taps(texts.cancel);
  await person.taps(texts.cancel);
  await person.sees(texts.askDiscardOrder);
  await person.taps(texts.cancel);
  await person.taps(texts.save);
  await person.sees(`第1集 ${second}`);
  expect(series!.clips.map(({ title }) => title).slice(0, 2)).toEqual([second, '第一盏灯']);

  await person.taps(texts.arrange);
  await handle.press('ArrowUp');
  switches.delay(seriesWire.orderPath, 1500);
  await person.taps(texts.save);
  await person.goesBack();
  await person.sees(texts.askLeaveOrder);
  await person.sees(texts.ownSeries); // nothing is left to ask when the order is saved
  await person.doesNotSee(texts.askLeaveOrder);
  expect(series!.clips[0]!.title).toBe('第一盏灯');
});

test('who changes their mind while an answer is late keeps the later change', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const [series] = world.series.by(world.accounts.find('13800000001')!.person);
  const clip = series!.clips[0]!;
  const person = await application.person({ account: '13800000001' });
  const renames = async (title: string) => {
    await person.taps(series!.title);
    await person.taps(fillText(texts.renameThisClip, { title: `第1集 ${clip.title}` }));
    await person.writes(texts.renameClip, title);
    await person.taps(texts.save);
  };
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  switches.delay(seriesWire.renameClipPath, 8000); // after 5 s the request is repeated
  await renames('第一盏灯');
  await expect.poll(() => clip.title).toBe('第一盏灯');
  await person.goesBack();
  switches.delay(seriesWire.renameClipPath, 0);
  await renames('最后一盏灯');
  await expect.poll(() => switches.count(seriesWire.renameClipPath), { timeout: 20_000 }).toBe(3);
  expect(clip.title).toBe('最后一盏灯');
});

test('a clip that was renamed a moment ago has its new name, although the change is still on its way', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const [series] = world.series.by(world.accounts.find('13800000001')!.person);
  const person = await application.person({ account: '13800000001' });
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  await person.taps(series!.title);
  await person.taps(fillText(texts.renameThisClip, { title: `第1集 ${series!.clips[0]!.title}` }));
  await person.writes(texts.renameClip, '第一盏灯');
  switches.arriveLate(seriesWire.renameClipPath, 2000);
  await person.taps(texts.save);
  await person.goesBack();
  await person.taps(series!.title);
  await person.sees('第1集 第一盏灯');

  series!.clips[0]!.title = '别处改的'; // on another device
  switches.delay(transferRequests.clipsPath, 1500);
  await person.sleeps(60);
  await person.taps(fillText(texts.renameThisClip, { title: '第1集 第一盏灯' }));
  await expect.poll(() => person.page.getByLabel(texts.renameClip).last().inputValue()).toBe('别处改的');
});

test('a series is edited with its present values, and created once whatever gets lost', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const me = world.accounts.find('13800000001')!.person;
  const own = () => world.series.by(me);
  const [series] = own();
  const count = own().length;
  const person = await application.person({ account: '13800000001' });
  await person.taps(homeTexts.collections);
  await person.taps(seriesTexts.mySeries);
  const edit = person.page.locator('.series-row').first().getByText(texts.editSeries);
  await edit.waitFor();
  Object.assign(series!, { title: '别处改的', wholePrice: 777 }); // on another device
  switches.delay(seriesWire.ownPath, 1000);
  await person.taps(edit);
  await person.writes(texts.seriesText, '一条老街');
  await expect.poll(() => person.page.getByLabel(texts.seriesTitle).inputValue()).toBe('别处改的');
  await person.taps(texts.nextStep);
  expect(await person.page.getByLabel(texts.wholePrice).inputValue()).toBe('777');
  await person.taps(texts.saveSeries);
  await person.sees('别处改的');
  expect(series).toMatchObject({ title: '别处改的', description: '一条老街', wholePrice: 777 });

  await person.taps(texts.beginSeries);
  await picks(person, texts.seriesCover, 'photos/city_night.webp');
  await person.taps(texts.done);
  await person.writes(texts.seriesTitle, '夜班司机');
  await person.sees(texts.changeCover);
  await person.taps(texts.nextStep);
  await person.writes(texts.wholePrice, '500');
  await person.writes(texts.clipPrice, '50');
  await person.writes(texts.freeClips, '1');
  switches.drop(seriesWire.createPath);
  await person.taps(texts.makeSeries);
  await expect.poll(() => own().length).toBe(count + 1);
  await person.goesBack(); // to choose another cover
  await picks(person, texts.seriesCover, 'photos/lotus.webp');
  await person.taps(texts.done);
  await person.sees(texts.changeCover);
  await person.taps(texts.nextStep);
  await person.taps(texts.makeSeries);
  await person.sees(texts.seriesMade);
  expect(own()).toHaveLength(count + 1);
  switches.refuse(seriesWire.ownPath, 1, '稍后再试');
  await person.taps(texts.later);
  await person.sees('夜班司机'); // although the list cannot be loaded now
});

test('who changes the title of a series keeps the price that was set meanwhile in another window', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const [series] = world.series.by(world.accounts.find('13800000001')!.person);
  const { title } = series!;
  const person = await application.person({ account: '13800000001' });
  const other = await person.opensWindow();
  for (const window of [person, other]) {
    await window.page.bringToFront();
    await window.taps(homeTexts.collections);
    await window.taps(seriesTexts.mySeries);
    await window.taps(window.page.locator('.series-row', { hasText: title }).getByText(texts.editSeries));
  }
  await person.page.bringToFront();
  await person.taps(texts.nextStep);
  await person.writes(texts.wholePrice, '777');
  switches.delay(seriesWire.updatePath, 1000);
  await person.taps(texts.saveSeries);
  await expect.poll(() => series!.wholePrice).toBe(777);
  switches.refuse(seriesWire.ownPath, 1, '稍后再试');
  await person.sees('777'); // although the list cannot be loaded now
  switches.reset();

  await other.page.bringToFront();
  await other.writes(texts.seriesTitle, '换了名字的合集');
  await other.taps(texts.nextStep);
  await other.taps(texts.saveSeries);
  await expect.poll(() => series!.title).toBe('换了名字的合集');
  expect(series!.wholePrice).toBe(777);
});

test('clips that are moved in two windows get an order that both have chosen, with the present free ones', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const [series] = world.series.by(world.accounts.find('13800000001')!.person);
  const titles = () => series!.clips.map(({ title }) => title);
  const [first, second, third, fourth, last] = titles();
  const person = await application.person({ account: '13800000001' });
  const other = await person.opensWindow();
  const moves = (window: Person, title: string, key: string) =>
    window.page.getByRole('button', { name: fillText(texts.moveClip, { title }) }).press(key);
  for (const window of [person, other]) {
    await window.page.bringToFront();
    await window.taps(homeTexts.collections);
    await window.taps(seriesTexts.mySeries);
    await window.taps(series!.title);
    await window.taps(texts.arrange);
  }
  await moves(other, second!, 'ArrowDown');
  await person.page.bringToFront();
  for (let place = 4; place > 0; place--) await moves(person, last!, 'ArrowUp');
  await person.taps(texts.save);
  await person.sees(`第1集 ${last}`);

  series!.freeClips = 1; // on another device
  await other.page.bringToFront();
  await other.taps(texts.save);
  await other.sees(`第1集 ${last}`);
  expect(titles()).toEqual([last, first, third, second, fourth]);
  await expect.poll(() => other.page.getByText(texts.free, { exact: true }).count()).toBe(1);
});
