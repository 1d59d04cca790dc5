/*
 * Runs SeriesRequests against a fake gateway, in several tests with a local variable as the state
 * of the service. The tests look at the calls that reach the gateway as well as the results,
 * because a repeated creation or an overwritten change shows there. They cover lost answers,
 * leaving early, changes made elsewhere and the order of simultaneous changes.
 */
import { expect, test } from 'vitest';
import { InOrder } from '#core/in_order.ts';
import { type EditableItem, writeEditableItem } from '#data/posts/editable_item.ts';
import type { GatewayCall } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { fakeHeldLocks } from '#testing/fake_window_locks.ts';
import { seriesWire as wire } from '../wire.ts';
import { SeriesRequests, type SeriesValues } from './series_requests.ts';

const values = {
  coverUrl: 'https://a.example/cover',
  title: '夜班司机',
  description: '',
  wholePrice: 500,
  clipPrice: 50,
  freeClips: 1,
};
const series: EditableItem = { ...values, id: '7', clipCount: 0, waitingClips: 0 };
/**
 * One page of the person's own series as the gateway sends it. The default of -1 means that no
 * page follows.
 */
const ownPage = (own: readonly EditableItem[], next = -1) => ({
  [pageWire.items]: own.map(writeEditableItem),
  [pageWire.next]: next,
});
/**
 * Each call makes a separate InOrder. Passing the same locks to two calls makes them behave like
 * two windows of one browser.
 */
const requestsOf = (gateway: FakeGateway, locks = fakeHeldLocks()) =>
  new SeriesRequests(gateway, new InOrder(locks));
/** The person stays on the page. */
const here = new AbortController().signal;

test('does not create a series twice when only the answer was lost', async () => {
  const own: EditableItem[] = [];
  const gateway = new FakeGateway({
    [wire.ownPath]: () => ownPage(own),
    [wire.createPath]() {
      // The series is stored before the error is thrown: the request arrived and only its answer
      // was lost.
      own.push(series);
      throw unreachable();
    },
    [wire.updatePath]: null,
  });
  const requests = requestsOf(gateway);
  await expect(requests.create(values, here)).rejects.toThrow();
  // The second attempt has another price. It must find series 7 among the person's own and change
  // it to 60 instead of creating another.
  const again = await requests.create({ ...values, clipPrice: 60 }, here);
  expect(again).toMatchObject({ id: '7', clipPrice: 60 });
  expect(gateway.callsOf(wire.createPath)).toHaveLength(1);
  expect(gateway.paramsOf(wire.updatePath)).toMatchObject([{ [wire.seriesId]: '7', [wire.clipPrice]: 60 }]);
});

test('does not create a second series for another cover when only the answer was lost', async () => {
  const own: EditableItem[] = [];
  const gateway = new FakeGateway({
    [wire.ownPath]: () => ownPage(own),
    [wire.createPath]({ params }: GatewayCall) {
      // Ids count up from 7, so the id in a result tells which creation it came from. Only the
      // first creation loses its answer.
      own.push({ ...series, id: String(7 + own.length), coverUrl: String(params?.[wire.coverUrl]) });
      if (own.length === 1) throw unreachable();
      return writeEditableItem(own.at(-1)!);
    },
    [wire.updatePath]: null,
  });
  const requests = requestsOf(gateway);
  await expect(requests.create(values, here)).rejects.toThrow();
  const changed = { ...values, coverUrl: 'https://a.example/other' };
  // The retry has another cover, so the lost series cannot be recognised by comparing covers. Once
  // it has been returned, the next creation is a new one and gets id 8.
  expect(await requests.create(changed, here)).toMatchObject({ ...changed, id: '7' });
  expect(await requests.create({ ...values, coverUrl: 'https://a.example/next' }, here)).toMatchObject({
    id: '8',
  });
});

test('who leaves before a series is created or changed does not find it so later', async () => {
  const gateway = new FakeGateway({ [wire.ownPath]: ownPage([]) });
  // Holding back the list keeps both calls waiting at their first step, so the person leaves
  // before anything is written.
  const late = gateway.hold(wire.ownPath);
  const leaving = new AbortController();
  const requests = requestsOf(gateway);
  const saved = [requests.create(values, leaving.signal), requests.update(series, values, leaving.signal)];
  leaving.abort();
  late.release();
  for (const one of saved) await expect(one).rejects.toThrow();
  expect([...gateway.callsOf(wire.createPath), ...gateway.callsOf(wire.updatePath)]).toEqual([]);
});

test('a change leaves alone what was changed elsewhere since the series was loaded', async () => {
  const present = { ...series, wholePrice: 777 };
  // The first page has only series 8 and points to position 10, so the update has to read on to
  // find series 7.
  const gateway = new FakeGateway({ [wire.updatePath]: null }).answer(
    wire.ownPath,
    ({ params }: GatewayCall) =>
      params?.[pageWire.position] === 0 ? ownPage([{ ...series, id: '8' }], 10) : ownPage([present]),
  );
  const saved = await requestsOf(gateway).update(series, { title: '白班司机' }, here);
  expect(saved).toEqual({ ...present, title: '白班司机' });
  // The request carries the price too, although only the title was changed. It must be the present
  // 777, not the 500 of the series passed in.
  expect(gateway.paramsOf(wire.updatePath)).toMatchObject([
    { [wire.wholePrice]: 777, [wire.title]: '白班司机' },
  ]);
});

test('two windows that save a series at the same time keep both changes', async () => {
  let present = series;
  const gateway = new FakeGateway({ [wire.ownPath]: () => ownPage([present]) });
  // An update overwrites both the title and the price, so a save based on an outdated series would
  // undo the other one.
  gateway.answer(wire.updatePath, ({ params }: GatewayCall) => {
    present = {
      ...present,
      title: String(params?.[wire.title]),
      wholePrice: Number(params?.[wire.wholePrice]),
    };
  });
  const locks = fakeHeldLocks();
  // Each save has its own SeriesRequests and shares only the locks. Without waiting for each
  // other, both could read the old title and the price of 500, and the later write would restore
  // one of them.
  const save = (changes: Partial<SeriesValues>) => requestsOf(gateway, locks).update(series, changes, here);
  await Promise.all([save({ title: '白班司机' }), save({ wholePrice: 777 })]);
  expect(present).toMatchObject({ title: '白班司机', wholePrice: 777 });
});

// Each case starts two changes to the same thing at once, through one SeriesRequests.
test.each<[string, string, (requests: SeriesRequests) => Promise<unknown>[]]>([
  [
    'values',
    wire.updatePath,
    (requests) => [
      requests.update(series, { clipPrice: 50 }, here),
      requests.update(series, { clipPrice: 60 }, here),
    ],
  ],
  [
    'clip title',
    wire.renameClipPath,
    (requests) => [requests.renameClip('7', 1, '凌晨'), requests.renameClip('7', 1, '凌晨两点')],
  ],
  [
    'order of clips',
    wire.orderPath,
    (requests) => [requests.saveClipOrder('7', { a: 1 }, here), requests.saveClipOrder('7', { a: 0 }, here)],
  ],
])('a late answer to an earlier change holds back the next one: %s', async (_, path, changeTwice) => {
  const gateway = new FakeGateway({ [path]: null, [wire.ownPath]: ownPage([series]) });
  const late = gateway.hold(path);
  const changes = changeTwice(requestsOf(gateway));
  // The first call is out and its answer held, and the second must not have been sent yet.
  await expect.poll(() => gateway.callsOf(path)).toHaveLength(1);
  late.release();
  await Promise.all(changes);
  // The second change was only delayed, not dropped or merged into the first.
  expect(gateway.callsOf(path)).toHaveLength(2);
});
