/*
 * Runs `EntranceLanes` against a test room on faked timers. `enter` builds both, starts the room
 * and returns `come`, which sends arrivals as a room update, and `passing`, which sums up the
 * visible banners. Once the room's entry is known, `come` places banners within the same call, so
 * a test can look at `passing` right after it. Later placements and removals need the timers to be
 * advanced.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { ConfigListBundle } from '#data/config_list_bundle.ts';
import { EffectKind } from '#data/media_ref.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import { newUserInfoFromProfile, type UserInfo } from '#data/people/user_info.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { roomDetailWire } from '#data/rooms/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { roomRequests as wire } from '../wire.ts';
import { EntranceLanes } from './entrance_lanes.ts';

// The lanes compare readings of performance.now() with each other, so that clock has to move
// together with the faked timers.
beforeEach(() => void vi.useFakeTimers());

const user = (id: string, grade = 10): UserInfo => newUserInfoFromProfile(newUserProfile({ id, grade }));

interface Given {
  viewer?: Partial<AccountRecord>;
  outOfSight?: () => boolean;
  /** Runs before the room's first answer. */
  early?: (room: TestRoom) => void;
}

const effect = { kind: EffectKind.picture, media: { address: 'a.webp', fileKind: 'other' } } as const;
const entranceEffects = [{ id: 3, name: null, effect }];

/**
 * `early` runs before `room.start()`, so that it can change or hold the room's answers. Advancing
 * by 0 ms then lets pending promises settle, and the entry is there before the first arrival
 * unless a test holds it back.
 */
async function enter({ viewer, outOfSight, early }: Given = {}) {
  const testRoom = new TestRoom();
  const room = releaseAfterTest(testRoom.room);
  const accountRecord = new ValueHolder(
    viewer ? ({ ...newUserProfile({ id: 'me' }), ...viewer } as AccountRecord) : null,
  );
  const catalogue = new ValueHolder({ entranceEffects } as unknown as ConfigListBundle);
  const lanes = releaseAfterTest(new EntranceLanes(room, { accountRecord }, { catalogue }, outOfSight));
  early?.(testRoom);
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  // One word for each banner, oldest first: "h0" is user h in lane 0.
  const passing = () => lanes.items.value.map(({ user, lane }) => `${user.id}${lane}`).join(' ');
  return { lanes, passing, come: (...arrivals: UserInfo[]) => testRoom.receive({ arrivals }) };
}

// Grades run from 10 for a to 17 for h. Six of the eight are kept, h to c, and three start at
// once. The retry at 1600 ms finds the lanes busy for more than 1500 ms and starts e, d and c,
// while the first three still run. At the end no timer may be left, so the retry must stop once
// nobody waits.
test('three banners pass at a time, the others follow as soon as a lane is free', async () => {
  const { passing, come } = await enter();
  come(...'abcdefgh'.split('').map((id, at) => user(id, 10 + at)));
  expect(passing()).toBe('h0 g1 f2'); // a large group is cut to its highest ranks
  await vi.advanceTimersByTimeAsync(1600);
  expect(passing()).toBe('h0 g1 f2 e0 d1 c2');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([passing(), vi.getTimerCount()]).toEqual(['', 0]);
});

test('a guest who finds all lanes taken does not wait for the next arrival', async () => {
  const { passing, come } = await enter();
  come(user('a'), user('b'), user('c'));
  come(user('d'));
  expect(passing()).toBe('a0 b1 c2');
  await vi.advanceTimersByTimeAsync(1600);
  expect(passing()).toBe('a0 b1 c2 d0');
});

// At 1501 ms lane 2 has never been used, so c gets it. Lane 0 started at 0 and lane 1 at 1000, so
// d gets lane 0. The odd 501 matters: a lane is free only after more than 1500 ms.
test('of two free lanes, the one idle for longer is taken', async () => {
  const { passing, come } = await enter();
  come(user('a'));
  await vi.advanceTimersByTimeAsync(1000);
  come(user('b'));
  await vi.advanceTimersByTimeAsync(501);
  come(user('c'), user('d'));
  expect(passing()).toBe('a0 b1 c2 d0');
});

test.each([
  ['every notable guest', undefined, 'a0 me1'],
  ['only high grades and themselves, with prompts off', { promptsOff: true, grade: 12 }, 'me0'],
])('a viewer sees %s', async (_, viewer, expected) => {
  // With prompts off and a viewer of grade 12, others must be above max(12, 9). Guest a has
  // exactly 12 and stays hidden, while the viewer's own arrival is exempt from the grade check.
  const { passing, come } = await enter({ viewer });
  come(user('x', 0), user('a', 12), user('me', 3));
  expect(passing()).toBe(expected);
});

test('the entrance effect of the highest rank plays, whatever gifts are shown meanwhile', async () => {
  const { lanes, come } = await enter();
  // The catalogue holds effect 3 only, so nothing would play if b were chosen.
  come({ ...user('a'), entranceEffectId: 3 }, { ...user('b'), entranceEffectId: 4 });
  expect(lanes.effects.current.value?.effect).toBe(effect);
});

test('no banner passes while the application is hidden', async () => {
  let away = true;
  // Visibility is asked when a guest arrives. Guest a is discarded then, not kept for later, and
  // does not show up together with b.
  const { passing, come } = await enter({ outOfSight: () => away });
  come(user('a'));
  away = false;
  come(user('b'));
  expect(passing()).toBe('b0');
});

test('guests who came while the device slept do not pass', async () => {
  const { passing, come } = await enter();
  come(user('a'));
  // Banner a is gone after 5000 ms. The first update after the long gap, with b, must be skipped,
  // and the next one counts again. c gets lane 1 because a has used lane 0 and an unused lane
  // counts as idle for longest.
  await vi.advanceTimersByTimeAsync(20_000);
  come(user('b'));
  come(user('c'));
  expect(passing()).toBe('c1');
});

test.each([
  [true, ''],
  [false, 'a0'],
])("early arrivals wait for the room's settings: effects off is %s", async (off, expected) => {
  const answer = (room: TestRoom) =>
    room.gateway.answer(wire.entryPath, { [roomDetailWire.effectsOff]: off });
  // Filled in by `early`, which `enter` calls before it starts the room, so the real `release` is
  // in place by the time it is needed below.
  let held = { release: () => {} };
  const { passing, come } = await enter({
    early: (room) => {
      held = answer(room).hold(wire.entryPath);
    },
  });
  come(user('a'));
  expect(passing()).toBe('');
  held.release();
  await vi.advanceTimersByTimeAsync(0);
  expect(passing()).toBe(expected);
});
