import { beforeEach, expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import type { CurrentUserProfile } from '#data/people/current_user_profile.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { RoomPrompt } from './room_prompt.ts';

beforeEach(() => void vi.useFakeTimers());

function show(followed: boolean | null = false) {
  const did: string[] = [];
  const accountRecord = new ValueHolder<AccountRecord | null>(null);
  // With a single phrase the random choice can only fall on index 0, so the greeting is known
  // beforehand.
  const profile = new ValueHolder<CurrentUserProfile | null>({
    quickPhrases: ['晚上好'],
  } as unknown as CurrentUserProfile);
  const prompt = releaseAfterTest(
    new RoomPrompt({
      room: { host: new ValueHolder(newUserProfile({ id: '7', followed })), roomId: '9001' },
      feed: { sendRoomChatText: async (text) => void did.push(text) },
      account: { accountRecord },
      currentUser: { profile },
      relations: { followUser: async (id) => void did.push(`follow ${id}`) },
      telemetry: new RecordedTelemetry(),
    }),
  );
  const state = () => {
    const now = prompt.state.value;
    return now.kind === 'hidden' ? 'hidden' : `${now.offer} ${now.secondsLeft}`;
  };
  return { prompt, state, did, accountRecord, profile };
}

test('each tap hides the prompt for six seconds', async () => {
  const { prompt, state } = show();
  prompt.tap();
  const seen = [state()];
  // The tap itself already sets 6. Six ticks then bring it down to 0, and the seventh makes it
  // null and stops the clock, so no timer is left.
  for (let second = 0; second < 7; second++) {
    await vi.advanceTimersByTimeAsync(1000);
    seen.push(state());
  }
  expect(seen.map((text) => text.split(' ')[1]).join()).toBe('6,5,4,3,2,1,0,null');
  expect(vi.getTimerCount()).toBe(0);

  prompt.tap();
  await vi.advanceTimersByTimeAsync(6000);
  // The state is at 0 here and the old clock still runs. The tap treats 0 as the end of a period
  // and starts again at 6. It is the third tap, so it follows the host and the next offer is to
  // greet.
  prompt.tap(); // as soon as the prompt is back
  expect(state()).toBe('greet 6');
});

test.each([
  [false, 'nothing follow greet nothing', ['follow 7', '晚上好']],
  [true, 'nothing greet nothing nothing', ['晚上好']],
  [null, 'nothing greet nothing nothing', ['晚上好']],
])('with the host followed: %o, taps offer %s', (followed, offers, done) => {
  const { prompt, state, did } = show(followed);
  // Each entry is the offer after a tap, which the next tap carries out. For a host who is not
  // followed, the third tap follows and the fourth greets. A null is not taken as "not followed",
  // so no follow is offered.
  const seen = [1, 2, 3, 4].map(() => {
    prompt.tap();
    return state().split(' ')[0];
  });
  expect([seen.join(' '), did]).toEqual([offers, done]);
});

test("members see no prompt, others not before the person's settings are there", () => {
  const { prompt, state, accountRecord, profile } = show();
  const settings = profile.value;
  profile.value = null;
  expect(state()).toBe('hidden');
  profile.value = settings;
  expect(state()).toBe('nothing null');
  accountRecord.value = { ...newUserProfile({ id: '1' }), promptsOff: true } as AccountRecord;
  // A tap on a hidden prompt returns at once, so it can neither bring the prompt back nor start
  // the clock.
  prompt.tap();
  expect(state()).toBe('hidden');
});
