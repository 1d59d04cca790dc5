/*
 * Drives the series form directly, without a page or a gateway. Each test builds an editor over a
 * stubbed uploader and a stubbed lookup, writes to its fields as the inputs would, and checks what
 * is shown, refused or due to be sent. The later tests depend on what changes() has recorded so
 * far, so the order of calls inside them matters.
 */
import { expect, test } from 'vitest';
import type { EditableItem } from '#data/posts/editable_item.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { texts } from '../texts.ts';
import { ItemEditor } from './item_editor.ts';

const series: EditableItem = {
  id: '7',
  coverUrl: 'https://a.example/7',
  title: '廊灯',
  description: null,
  clipCount: 3,
  waitingClips: 0,
  wholePrice: 300,
  clipPrice: 60,
  freeClips: 2,
};

/**
 * The upload promise does not settle, so a cover stays unfinished for as long as a test needs.
 * Passing null makes an editor for a new series, while leaving the argument out takes the sample.
 */
const openEditor = (item: EditableItem | null = series, find = async () => item ?? undefined) =>
  releaseAfterTest(new ItemEditor({ uploadFile: () => new Promise(() => {}) }, { find }, item));

type Setting = 'wholePrice' | 'clipPrice' | 'freeClips';

test.each<[Setting, string, string, string]>([
  ['wholePrice', '123456', '99999', '99999'],
  ['wholePrice', '5', '5', '100'],
  ['clipPrice', '-3', '0', '10'],
  ['clipPrice', '+0070', '70', '70'],
  ['clipPrice', '５０', '50', '50'],
  ['freeClips', '25', '20', '20'],
  ['freeClips', '1a', '', ''],
])('%s: %s becomes %j while typing and %j at the end', (name, text, typed, submitted) => {
  // submitted() starts from what typed() left. A whole price of 5 survives typing, where the lower
  // bound is 0, and is then raised to 100.
  const setting = openEditor()[name];
  setting.input.value = text;
  setting.typed();
  expect(setting.input.value).toBe(typed);
  setting.submitted();
  expect(setting.input.value).toBe(submitted);
});

test.each<[string, (editor: ItemEditor) => void, string | null]>([
  ['nothing is missing', () => {}, null],
  ['the title has its full length', ({ title }) => title.update(() => '一'.repeat(12)), null],
  ['the title is a character longer', ({ title }) => title.update(() => '一'.repeat(13)), texts.titleTooLong],
  ['the title has only spaces', ({ title }) => title.update(() => '  '), texts.titleMissing],
  [
    'the description is too long',
    ({ description }) => description.update(() => '一'.repeat(141)),
    texts.descriptionTooLong,
  ],
  [
    'a cover is still uploading, which is reported first',
    (editor) => {
      // Not awaited, since this upload does not end. The title is emptied as well, to show that
      // the cover is checked before it.
      void editor.cover.upload(new File([], 'a.jpg'));
      editor.title.value = '';
    },
    texts.coverNotReady,
  ],
  ['a price is too low', ({ wholePrice }) => wholePrice.input.update(() => '99'), texts.wholePriceOutside],
  ['a price is missing', ({ clipPrice }) => clipPrice.input.update(() => ''), texts.clipPriceMissing],
  ['too many clips are free', ({ freeClips }) => freeClips.input.update(() => '21'), texts.freeClipsOutside],
])('reports the first error: %s', (_, change, fault) => {
  const editor = openEditor();
  change(editor);
  if (fault) expect(() => editor.values()).toThrow(fault);
  else expect(editor.values()).toMatchObject({ coverUrl: series.coverUrl, clipPrice: 60 });
});

test('a new series starts empty and stays at the first step until that is complete', () => {
  const editor = openEditor(null);
  expect(editor.changed).toBe(false);
  // The title is empty too, but the cover is checked first. next() validates before it moves, so
  // the step is still 1 afterwards.
  expect(() => editor.next()).toThrow(texts.coverMissing);
  expect(editor.onStep.value).toBe(1);
  editor.cover.coverUrl = 'https://a.example/8';
  editor.title.value = '新的';
  expect(editor.changed).toBe(true);
  editor.next();
  expect(editor.onStep.value).toBe(2);
});

test('only what the person has changed is sent, and again when they take it back after a failure', () => {
  const editor = openEditor();
  expect(editor.changes()).toEqual({});
  editor.wholePrice.input.value = '777';
  expect(editor.changes()).toEqual({ wholePrice: 777 });
  // The price equals the series again, but the changes() call above has recorded it as touched, so
  // 300 is sent all the same.
  editor.wholePrice.input.value = '300';
  editor.description.value = '一盏灯';
  expect(editor.changes()).toEqual({ wholePrice: 300, description: '一盏灯' });
});

test('what the person has not changed follows the series, and only their changes are sent', async () => {
  const present = {
    ...series,
    title: '别处改的',
    coverUrl: 'https://a.example/8',
    wholePrice: 777,
    clipPrice: 50,
  };
  const editor = openEditor(series, async () => present);
  // Nothing differs yet, so this call marks no field as touched and all of them can still follow
  // the series.
  editor.changes();
  editor.refreshIfStale();
  editor.clipPrice.input.value = '70'; // while the answer is on its way
  await expect.poll(() => editor.title.value).toBe('别处改的');
  // The form now holds '' and 70 where the series has null and 50, so these two are put back
  // before comparing. The rest must have followed.
  expect(present).toMatchObject({ ...editor.values(), description: null, clipPrice: 50 });
  expect(editor.changes()).toEqual({ clipPrice: 70 });
  // The comparison is now with the loaded 777, so the original 300 counts as a change.
  editor.wholePrice.input.value = '300'; // the earlier one, which is a change by now
  expect(editor.changes()).toEqual({ clipPrice: 70, wholePrice: 300 });
});

test('what was sent and refused stays in the form when the series is loaded again', async () => {
  const present = { ...series, title: '别处改的', wholePrice: 777 };
  const editor = openEditor(series, async () => present);
  editor.wholePrice.input.value = '400';
  // Records the price as touched while it is 400. Without this call, the 300 below would look
  // unchanged and be replaced by 777.
  editor.changes();
  editor.wholePrice.input.value = '300';
  editor.refreshIfStale();
  await expect.poll(() => editor.title.value).toBe('别处改的');
  expect(editor.wholePrice.input.value).toBe('300');
});
