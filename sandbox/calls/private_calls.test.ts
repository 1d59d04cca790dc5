/*
 * Tests how private calls begin, are paid for and end, with a new world and desk for each test.
 * Timers are faked, so minutes pass at once and the desk's delays can be hit exactly; only the
 * voice connections are real and have to be awaited. Two people count as signed in and must ask
 * for each other, while the host has no session and picks up after a delay. Pushed messages are
 * sorted into lists that show who was told what.
 */
import { once } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Emitter } from '#core/emitter.ts';
import { decodeJsonMap } from '#core/json.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import type { Push } from '../switches.ts';
import type { Person } from '../world/people.ts';
import { World } from '../world/world.ts';
import { type Call, callIdOf, PrivateCalls, priceOf } from './private_calls.ts';

let one: Person;
let other: Person;
/** Picks up by themselves. */
let host: Person;
let rooms: World['rooms'];
let desk: PrivateCalls;
let ended: string[];
let turnedAway: string[];

beforeEach(async () => {
  // This comes before the desk starts, so that its regular check for missing devices runs on the
  // fake clock too.
  vi.useFakeTimers();
  const world = new World('http://media');
  rooms = world.rooms;
  const [first, second, ...others] = world.people.all as [Person, Person, ...Person[]];
  [one, other] = [first, second];
  // People whose number is divisible by 16 decline calls, so the host must not be one of them.
  host = others.find((person) => callIdOf(person) % 16 !== 0)!;
  one.coins = 1000;
  other.coins = 0;
  const pushes = new Emitter<Push>();
  ended = [];
  turnedAway = [];
  // The desk pushes its messages under one kind; the field inside tells them apart.
  pushes.listen(({ personId, message }) => {
    if (decodeJsonMap(message)[wire.ended]) ended.push(personId);
    if (decodeJsonMap(message)[wire.unavailable]) turnedAway.push(personId);
  });
  const sessions = { has: (person: Person) => [one, other].includes(person) };
  desk = releaseAfterTest(
    new PrivateCalls({ world, sessions, pushes, switches: { presentPrice: (price) => price } }),
  );
  await desk.start();
});

/** The other person picks up. */
function connect(): Call {
  desk.ask({ key: 'first', from: one, to: other, withVideo: false });
  expect([desk.asks(one, other), desk.asks(other, one)]).toEqual([true, false]);
  desk.ask({ key: 'second', from: other, to: one, withVideo: false });
  // The second request finds the first and connects it after 0 ms, so one tick is enough. The
  // first request is the one connected, which makes `one` the caller who pays.
  vi.advanceTimersByTime(1);
  return desk.find(one, callIdOf(other))!;
}

const hear = (...people: Person[]) => {
  for (const person of people) desk.hear(person);
};

test('the caller pays, from when both have joined, for no longer than a device reports', () => {
  const call = connect();
  desk.join(call, one);
  vi.advanceTimersByTime(10_000);
  desk.join(call, other);
  hear(one, other);
  vi.advanceTimersByTime(8000);
  // Eight seconds have passed since both joined, but the device reports five, and the smaller
  // number counts. Five seconds still cost one started minute.
  expect(desk.end(call, other, 5)).toBe(5);
  expect([one.coins, other.coins, ended]).toEqual([1000 - priceOf(other), 0, [one.id]]);
});

test('the host thanks once for quick gifts', () => {
  desk.ask({ key: 'first', from: one, to: host, withVideo: false });
  vi.advanceTimersByTime(3000);
  const { room } = desk.find(one, callIdOf(host))!;
  // Each gift comes one second after the last, within the three seconds that thanks take, and so
  // replaces the thanks still waiting.
  for (let time = 0; time < 4; time++) {
    rooms.give(room, one, rooms.gifts[0]!);
    vi.advanceTimersByTime(1000);
  }
  vi.advanceTimersByTime(10_000);
  expect(room.lines.map(({ text }) => text)).toEqual([`谢谢你的${rooms.gifts[0]!.name}！`]);
});

/** The host picks up. Returns the call and the caller's connection to it. */
async function connectToHost() {
  desk.ask({ key: 'first', from: one, to: host, withVideo: false });
  vi.advanceTimersByTime(3000);
  const call = desk.find(one, callIdOf(host))!;
  // The host has no session and is not awaited, so the call begins and the first minute is paid
  // right here.
  desk.join(call, one);
  const device = new WebSocket(desk.address);
  await once(device, 'open');
  const join = { appId: '', channelId: call.room.id, token: desk.tokenFor(call, one) };
  device.send(JSON.stringify({ join }));
  await once(device, 'message');
  return { call, device };
}

test('a caller who hangs up before they hear anybody pays nothing', async () => {
  const { call, device } = await connectToHost();
  vi.advanceTimersByTime(5000);
  device.close();
  await once(device, 'close');
  // Five seconds have passed, but 0 are reported, so the minute already paid is given back.
  expect([desk.end(call, one, 0), one.coins]).toEqual([0, 1000]);
});

test('a caller who has left pays for no further minute, even if the report of the end is lost', async () => {
  const { call, device } = await connectToHost();
  for (let time = 0; time < 59; time++) {
    hear(one);
    vi.advanceTimersByTime(1000);
  }
  device.close();
  // `waitFor` moves the fake clock while it polls. The desk notes 59 seconds when the channel
  // empties and ends the call 2 seconds later. By then a second minute has been paid, and it is
  // returned.
  await vi.waitFor(() => expect(call.seconds).toBe(59), { timeout: 5000 });
  expect(one.coins).toBe(1000 - priceOf(host));
});

test.each<[string, (call: Call) => void]>([
  ['they take their request back as the other picks up', () => desk.takeBack('first')],
  [
    'their device has gone without a word',
    () => {
      // Four missed reports are tolerated; the fifth, at 25 seconds, ends the call.
      for (let time = 0; time < 25; time += 5) {
        hear(other);
        vi.advanceTimersByTime(5000);
      }
    },
  ],
  [
    'their device is there, but never joins',
    () => {
      // Both devices report, so only the 60-second limit for joining can end this call.
      for (let time = 0; time < 60; time += 5) {
        hear(one, other);
        vi.advanceTimersByTime(5000);
      }
    },
  ],
])('a missing person ends the call, and nobody pays: %s', (_, happen) => {
  const call = connect();
  desk.join(call, other);
  happen(call);
  expect([call.seconds, one.coins, ended]).toEqual([0, 1000, [other.id]]);
});

test('a call ends for both when the caller cannot pay the next minute', () => {
  one.coins = priceOf(other) + 1;
  const call = connect();
  desk.join(call, one);
  desk.join(call, other);
  for (let time = 0; time < 70; time += 5) {
    hear(one, other);
    vi.advanceTimersByTime(5000);
  }
  // One coin is left after the first minute, too little for the second at 60 seconds. Neither
  // person ended the call, so both are told.
  expect([call.seconds, one.coins, ended]).toEqual([60, 1, [one.id, other.id]]);
});

test('a host who stops accepting calls tells everyone who waits, and picks up no more', () => {
  desk.ask({ key: 'first', from: one, to: host, withVideo: false });
  desk.ask({ key: 'second', from: other, to: one, withVideo: false });
  desk.turnAway(host);
  // Long enough for the host's delayed answer, which finds its request gone and does nothing.
  vi.advanceTimersByTime(10_000);
  expect([turnedAway, desk.find(one, callIdOf(host)), desk.asks(other, one)]).toEqual([
    [one.id],
    undefined,
    true,
  ]);
});

test('a request cannot be withdrawn once the person has joined the call', () => {
  const call = connect();
  desk.join(call, one);
  desk.takeBack('first');
  expect(call.seconds).toBeNull();
});

test('an earlier request that is taken back late does not end the call of the next one', () => {
  desk.ask({ key: 'earlier', from: one, to: other, withVideo: false });
  const call = connect();
  // The call holds both requests of `one`. While `first` remains, `one` still counts as waiting;
  // taking that back too ends the call.
  desk.takeBack('earlier');
  expect(call.seconds).toBeNull();
  desk.takeBack('first');
  expect(call.seconds).toBe(0);
});
