import { beforeEach, expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { AccountRecord } from '#data/account_record.ts';
import { newUserInfoFromProfile, type UserInfo } from '#data/user_info.ts';
import { newUserProfile } from '#data/user_profile.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { EntranceLanes } from './entrance_lanes.ts';

beforeEach(() => void vi.useFakeTimers());

const user = (id: string, grade = 10): UserInfo => newUserInfoFromProfile(newUserProfile({ id, grade }));

async function enter(viewer?: Partial<AccountRecord>) {
  const { room, hear } = new TestRoom();
  releaseAfterTest(room);
  const accountRecord = new ValueHolder(
    viewer ? ({ ...newUserProfile({ id: 'me' }), ...viewer } as AccountRecord) : null,
  );
  const lanes = releaseAfterTest(
    new EntranceLanes(
      room,
      { accountRecord },
      { catalogue: new ValueHolder(null) },
      { insertItemSorted: () => {} },
    ),
  );
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const passing = () => lanes.items.value.map(({ user, lane }) => `${user.id}${lane}`).join(' ');
  return { lanes, passing, come: (...arrivals: UserInfo[]) => hear({ arrivals }) };
}

test('three pass at a time, the others as soon as a lane is free', async () => {
  const { passing, come } = await enter();
  come(...'abcdefgh'.split('').map((id, at) => user(id, 10 + at)));
  expect(passing()).toBe('h0 g1 f2'); // of so many only the first in rank
  await vi.advanceTimersByTimeAsync(1600);
  expect(passing()).toBe('h0 g1 f2 e0 d1 c2');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([passing(), vi.getTimerCount()]).toEqual(['', 0]);
});

test('who comes while all lanes are taken does not wait for the next one to come', async () => {
  const { passing, come } = await enter();
  come(user('a'), user('b'), user('c'));
  come(user('d'));
  expect(passing()).toBe('a0 b1 c2');
  await vi.advanceTimersByTimeAsync(1600);
  expect(passing()).toBe('a0 b1 c2 d0');
});

test('of two free lanes the one that was used longer ago is taken', async () => {
  const { passing, come } = await enter();
  come(user('a'));
  await vi.advanceTimersByTimeAsync(1000);
  come(user('b'));
  await vi.advanceTimersByTimeAsync(501);
  come(user('c'), user('d'));
  expect(passing()).toBe('a0 b1 c2 d0');
});

test.each([
  ['everybody of some rank', undefined, 'a0 me1'],
  ['only great ones and themselves, if they want no ado', { promptsOff: true, grade: 12 }, 'me0'],
])('a viewer sees %s', async (_, viewer, expected) => {
  const { passing, come } = await enter(viewer);
  come(user('x', 0), user('a', 12), user('me', 3));
  expect(passing()).toBe(expected);
});
