/*
 * Runs the two functions that feed the home page's popup queue against a plain list of what they
 * add. Answers go through the real profile and update readers, so the cases also cover how wire
 * data is understood. Failures are expected to end quietly, with the promise resolved and nothing
 * queued.
 */
import { expect, test } from 'vitest';
import { type AppUpdateInfo, readAppUpdateInfo } from '#account/app_updates.ts';
import { updateWire } from '#account/wire.ts';
import { readCurrentUserProfile } from '#data/people/current_user_profile.ts';
import { currentUserWire as wire } from '#data/people/wire.ts';
import type { HomePopup } from './home_popup_queue.ts';
import { queueUpdatePopup, queueUserNoticePopup } from './home_popup_sources.ts';

function collect() {
  const popups: HomePopup[] = [];
  return { popups, add: (popup: HomePopup) => void popups.push(popup) };
}

const notice = { imageUrl: 'https://a.example/1.webp', linkUrl: '', title: '灯会' };

// An odd start shows nothing even with a good notice, so the cases about the notice's contents use
// even starts. Otherwise they would pass without reading it.
test.each([
  ['at the first start', 1, notice, []],
  ['at the second start', 2, notice, [{ kind: 'userNotice', notice }]],
  ['at the second start, as a text', 2, JSON.stringify(notice), [{ kind: 'userNotice', notice }]],
  ['without a picture', 2, { ...notice, imageUrl: '' }, []],
  ['with something missing', 4, { ...notice, title: undefined }, []],
  ['when there is none', 4, undefined, []],
])('the notice %s', async (_, launch, popupNotice, expected) => {
  const queue = collect();
  const ready = async () => readCurrentUserProfile({ [wire.popupNotice]: popupNotice });
  await queueUserNoticePopup(queue, { launchCount: Promise.resolve(launch) }, { ready });
  expect(queue.popups).toEqual(expected);
});

test('announces only a newer version, and no failure', async () => {
  const newer = readAppUpdateInfo({ [updateWire.newer]: true, [updateWire.version]: '2.0.0' });
  // Only the last of the three answers may leave a popup: the first reports no newer version and
  // the second is thrown by check.
  const answers: (AppUpdateInfo | Error)[] = [readAppUpdateInfo({}), new Error('no network'), newer];
  const queue = collect();
  for (const answer of answers) {
    const check = async () => {
      if (answer instanceof Error) throw answer;
      return answer;
    };
    await queueUpdatePopup(queue, { check });
  }
  // Start 2 is even, so ready() is really called and its rejection has to be swallowed.
  await queueUserNoticePopup(
    queue,
    { launchCount: Promise.resolve(2) },
    { ready: () => Promise.reject(new Error('signed out')) },
  );
  expect(queue.popups).toEqual([{ kind: 'appUpdate', info: newer }]);
});
