import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { CurrentUserProfile } from '#data/people/current_user_profile.ts';
import { showLinkNoticeIfDue } from './link_notice.ts';

const NOW_S = 1_800_000_000;
const link = 'https://a.example/news';

// The limit is exact: a gap of 3600 s shows the notice and 3599 s does not. A time 7200 s ahead
// shows it too, since only the size of the gap counts.
test.each([
  ['for the first time', null, link, true, [link]],
  ['an hour later', NOW_S - 3600, link, true, [link]],
  ['not within an hour', NOW_S - 3599, link, true, []],
  ['after the clock was set back', NOW_S + 7200, link, true, [link]],
  ['not to those who never paid', null, link, false, []],
  ['not without a link', null, null, true, []],
  ['not with a broken one', null, 'news', true, []],
])('the notice after a visit shows %s', async (_, last, noticeUrl, hasSpent, expected) => {
  // The extra 900 ms prove that the time is rounded down to whole seconds before it is stored.
  vi.useFakeTimers({ now: NOW_S * 1000 + 900 });
  const shown: unknown[] = [];
  const write = vi.fn(async () => {});
  await showLinkNoticeIfDue(
    { add: (popup) => shown.push(popup.kind === 'linkNotice' && popup.link) },
    { hasSpent: new ValueHolder(hasSpent) },
    { readInt: async () => last, write },
    { profile: new ValueHolder({ noticeUrl } as CurrentUserProfile) },
  );
  expect(shown).toEqual(expected);
  // The time is written once for a notice shown and not at all otherwise, so a skipped visit does
  // not start a new hour.
  expect(write.mock.calls.map((call: unknown[]) => call[1])).toEqual(expected.map(() => NOW_S));
});
