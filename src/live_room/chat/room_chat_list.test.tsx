/*
 * Mounts the chat list in a column 600 pixels high and checks what the browser makes of it: which
 * rows exist, where they stand, what a tap calls and what keeps the focus. `show` connects a real
 * `RoomChatFeed` to a `TestRoom` and returns once the room has started; messages then enter
 * through `test.receive` and come out as rows of the element with the role `log`. The person using
 * the app has the id 1 and the usual sender the id 9, which decides whether a line can be
 * answered. Batches of lines are given newest first.
 */
import { expect, test, vi } from 'vitest';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/people/relations.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { DecorationPlace, DecorationReason } from '#data/config_list_bundle.ts';
import { newUserInfoFromProfile } from '#data/people/user_info.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { newRoomChatLine } from '#data/rooms/room_messages.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { TestRoom } from '#testing/test_room.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { RoomChatFeed } from './room_chat_feed.ts';
import { RoomChatList } from './room_chat_list.tsx';

const sender = newUserInfoFromProfile(newUserProfile({ id: '9', displayName: '阿树' }));
/**
 * Both ends are included and the newest comes first: `lines(1, 3)` gives the ids 3, 2 and 1.
 */
const lines = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) =>
    newRoomChatLine({ kind: 'chat', id: to - at, text: `第${to - at}句`, sender }),
  );

/**
 * Found by its id: the key 1 in `decorationsById` and the sender's `nameDecorationId` must match
 * it.
 */
const flowing = { id: 1, colors: ['#ffc24f', '#ff7a45'], animated: true };

async function show() {
  // Inside this function, and in the tests that unpack its result, this name hides the imported
  // `test`.
  const test = new TestRoom();
  const feed = new RoomChatFeed(test.room, { accountRecord: { peek: () => ({ id: '1' }) } } as never);
  const onAnswer = vi.fn();
  const onGiftTap = vi.fn();
  // Empty at first, so rows are drawn without anything from the catalogue until a test assigns a
  // value.
  const catalogue = releaseAfterTest(new ValueHolder<unknown>(null));
  const openLink = vi.fn();
  const followUser = vi.fn(async () => {});
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomChatFeed, feed)
    .lend(RoomStateHolder, test.room)
    .lend(MaterialCatalogStore, { catalogue } as never)
    .lend(Relations, { current: (person: UserProfile) => person, followUser } as never)
    .lend(CurrentUserStore, { decorationsById: { value: new Map([[1, flowing]]) } } as never)
    .lend(LinkOpener, { open: openLink });
  releaseAfterTest(test.room);
  releaseAfterTest(feed);
  test.room.start();
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <div style={{ display: 'flex', flexDirection: 'column', height: 600 }}>
          <RoomChatList onAnswer={onAnswer} onGiftTap={onGiftTap} />
          <input />
        </div>
      </LayerHost>
    </HolderProvider>,
  );
  // Callers send messages straight after `show`, so it must not return before the room has
  // started.
  await expect.poll(() => test.started).toBe(true);
  // Looks the element up at each call. The log itself does not scroll; its parent does.
  const scroller = () => view.getByRole('log').element().parentElement as HTMLElement;
  // The text is part of a longer row, hence the inexact match. The result is relative to the
  // window, so the difference between two calls is the distance a line has moved on screen.
  const placeOf = (text: string) =>
    view.getByText(text, { exact: false }).element().getBoundingClientRect().top;
  return { test, view, scroller, placeOf, onAnswer, onGiftTap, openLink, followUser, catalogue };
}

test('the newest line stands at the bottom, also after a burst', async () => {
  const { test, view, scroller, onAnswer } = await show();
  test.receive({ lines: lines(1, 100) });
  await expect.element(view.getByText('第100句')).toBeVisible();
  const bottom = scroller().getBoundingClientRect().bottom;
  const last = view.getByText('第100句').element().getBoundingClientRect().bottom;
  expect(bottom - last).toBeLessThan(20);
  // Only part of the 100 lines may become rows at once; a list that drew them all would fail here.
  expect(view.getByRole('log').element().childElementCount).toBeLessThan(50);
  await view.getByText('第100句').click();
  // The outer array must match in length too, so this also proves that there was just one call.
  expect(onAnswer.mock.calls).toMatchObject([[{ id: 100 }]]);
});

test("a tap replies to others' lines, not to the person's own, and leaves the keyboard open", async () => {
  const { test, view, onAnswer } = await show();
  const own = newUserInfoFromProfile(newUserProfile({ id: '1', displayName: '我' }));
  test.receive({
    lines: [newRoomChatLine({ kind: 'chat', id: 2, text: '我说的', sender: own }), ...lines(1, 1)],
  });
  const field = view.getByRole('textbox');
  // The field needs the focus before the taps, or the last check would say nothing about keeping
  // it.
  await field.click();
  await view.getByText('我说的').click();
  await view.getByText('第1句').click();
  // Both lines were tapped, but the person's own, with the id 2, must not arrive here.
  expect(onAnswer.mock.calls).toMatchObject([[{ id: 1 }]]);
  await expect.element(field).toHaveFocus();
});

test('a gift line with its own text has a button to give the same gift', async () => {
  const { test, view, onGiftTap } = await show();
  // The note takes the place of the usual words, so the button's whole name is the note.
  const gift = { giftId: 106, giftName: '廊灯', giftCount: 1, sender, note: '又一盏灯亮了' };
  test.receive({ giftMessages: [gift] });
  await view.getByRole('button', { name: '又一盏灯亮了', exact: true }).click();
  // One comparison for two facts: the tap passed on the gift's id, and the giver's name is nowhere
  // on the page.
  expect([onGiftTap.mock.calls, view.getByText('阿树').elements()]).toEqual([[[106]], []]);
});

test('a line of the service opens its link, and the prompt to follow the host follows them', async () => {
  const { test, view, openLink, followUser } = await show();
  const link = 'https://a.example/fair';
  test.receive({
    lines: [
      newRoomChatLine({ kind: 'followPrompt', text: '', sender }),
      newRoomChatLine({ kind: 'official', text: '今晚灯会', sender, link }),
    ],
  });
  await view.getByText('今晚灯会').click();
  await view.getByRole('button', { name: texts.follow }).click();
  // The first value is the sender's id, the second the room's, which `FollowPrompt` passes along.
  await expect.poll(() => followUser.mock.calls).toEqual([['9', '9001']]);
  expect(openLink.mock.calls).toEqual([[link, { asPage: true }]]);
});

test('a name in flowing colours keeps them when it wraps', async () => {
  const { test, view } = await show();
  const text = '晚上好';
  // Three characters repeated 20 times make 60, too many for one line, so the name has to wrap.
  const displayName = '灯下见'.repeat(20);
  test.receive({
    lines: [
      newRoomChatLine({ kind: 'chat', id: 1, text, sender: { ...sender, displayName, nameDecorationId: 1 } }),
    ],
  });
  const name = view.getByText(displayName);
  await expect.element(name).toBeVisible();
  // The width of the name's `::before` is measured by itself, because a pseudo-element has no box
  // that `getBoundingClientRect` could return. It has to be wider than the name's own box.
  const colors = parseFloat(getComputedStyle(name.element(), '::before').width);
  expect(colors).toBeGreaterThan(name.element().getBoundingClientRect().width);
});

test("a person's frame surrounds their picture", async () => {
  const { test, view, catalogue } = await show();
  // The sender's `nobleId` of 3 is among these ids, which is what gives them the frame.
  const entry = { place: DecorationPlace.avatar, reason: DecorationReason.noble, ids: [3], movie: null };
  catalogue.value = { decorations: [{ ...entry, imageUrl: 'ring.webp', width: 300, height: 300 }] };
  test.receive({
    lines: [newRoomChatLine({ kind: 'chat', id: 1, text: '晚上好', sender: { ...sender, nobleId: 3 } })],
  });
  const face = view.getByRole('button', { name: '阿树', exact: true });
  await expect.element(face).toBeVisible();
  // Returns the centre instead of the corner, so that boxes of different sizes can be compared.
  const middleOf = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2, width };
  };
  const frame = middleOf(face.element().querySelector('.avatar-frame > span')!);
  // The frame must share its centre with the button. Its width of 35 is 7 more than the 28 that
  // the row asks for as the picture's size.
  expect(frame).toEqual({ ...middleOf(face.element()), width: 35 });
});

test.each([false, true])(
  'a message, a gift and an arrival name the person, unless they hide who they are: %s',
  async (masked) => {
    const { test, view } = await show();
    const person = { ...sender, avatarUrl: 'face.webp', grade: 9, masked };
    // The same person is sender, recipient, giver and guest, so each place that could show a name
    // is covered.
    test.receive({
      lines: [newRoomChatLine({ kind: 'chat', id: 1, text: '晚上好', sender: person, target: person })],
      giftMessages: [{ giftId: 106, giftName: '廊灯', giftCount: 1, sender: person, note: null }],
      arrivals: [person],
    });
    // Takes the markup instead of the visible text, because a name can also stand in an
    // `aria-label` and the picture's address in a style.
    const rows = () => [...view.getByRole('log').element().children].map(({ outerHTML }) => outerHTML);
    await expect.poll(rows).toHaveLength(3);
    // One flag for each row: three times `true` for an open profile, three times `false` for a
    // masked one.
    expect(rows().map((row) => /阿树|face\.webp/.test(row))).toEqual([!masked, !masked, !masked]);
  },
);

test('the latest arrival stands below the newest line', async () => {
  const { test, view } = await show();
  const guest = (id: string) => newUserInfoFromProfile(newUserProfile({ id, displayName: `客人${id}` }));
  test.receive({ lines: lines(1, 5), arrivals: [guest('3')] });
  await expect.element(view.getByText('第5句')).toBeVisible();
  const newest = view.getByText('第5句').element().getBoundingClientRect();
  // The arrival has a place of its own outside the log, so its position is compared with the
  // bottom edge of the newest row.
  expect(view.getByText('客人3').element().getBoundingClientRect().top).toBeGreaterThan(newest.bottom);
});

test('lines being read stay in place, with a button to the newer ones', async () => {
  const { test, view, scroller, placeOf } = await show();
  test.receive({ lines: lines(1, 100) });
  await expect.element(view.getByText('第100句')).toBeVisible();
  // Listens before scrolling, so the event cannot be missed. The list learns from it that older
  // lines are being read, which it must know before the next batch arrives.
  const scrolled = new Promise((resolve) => scroller().addEventListener('scroll', resolve, { once: true }));
  // The list is laid out from the bottom: zero is the newest line, and -400 lies 400 pixels above
  // it.
  scroller().scrollTop = -400;
  await scrolled;
  const before = placeOf('第85句');
  test.receive({ lines: lines(101, 140) });
  await expect.element(view.getByText(texts.newLines)).toBeVisible();
  // The new line has to exist, but need not be in sight while the person reads further up.
  await expect.element(view.getByText('第140句')).toBeInTheDocument();
  expect(Math.abs(placeOf('第85句') - before)).toBeLessThan(2);
  await view.getByText(texts.newLines).click();
  await expect.element(view.getByText('第140句')).toBeVisible();
  await expect.element(view.getByText(texts.newLines)).not.toBeInTheDocument();
});

test('a large burst shows some of its lines and those of the person; scrolling up brings the others', async () => {
  const { test, view, scroller, placeOf } = await show();
  test.receive({ lines: lines(1, 100) });
  await expect.element(view.getByText('第100句')).toBeVisible();
  const own = newUserInfoFromProfile(newUserProfile({ id: '1', displayName: '我' }));
  test.receive({ lines: lines(101, 150).map((line) => (line.id === 120 ? { ...line, sender: own } : line)) });
  await expect.element(view.getByText('第150句')).toBeVisible();
  for (const kept of ['第100句', '第120句']) await expect.element(view.getByText(kept)).toBeInViewport();
  // The pattern covers the numbers 100 to 149. Fewer than 12 matches mean that most of the batch
  // was left out at first.
  expect(view.getByText(/第1[0-4]\d句/).elements().length).toBeLessThan(12);
  const before = placeOf('第150句');
  scroller().scrollTop = -60;
  await expect.element(view.getByText('第140句')).toBeInViewport();
  // Scrolling up by 60 pixels must move the newest line down by just that much, although rows such
  // as 140 are inserted above it meanwhile.
  expect(placeOf('第150句') - before).toBeCloseTo(60, 0);
});

test("new lines appear one by one, up to the person's own at once", async () => {
  const { test, view } = await show();
  test.receive({ lines: lines(1, 100) });
  await expect.element(view.getByText('第100句')).toBeVisible();
  const log = view.getByRole('log').element();
  const newest: string[] = [];
  const watcher = new MutationObserver(() => {
    // The next line is already in the log but hidden with `display: none`. `checkVisibility`
    // leaves it out, so the last two are those a person sees.
    const rows = [...log.children].filter((row) => row.checkVisibility()).slice(-2);
    const numbers = rows.map((row) => row.textContent.match(/第(\d+)句/)?.[1]).join(' ');
    // Several changes can leave the same two rows visible; these count once.
    if (numbers !== newest.at(-1)) newest.push(numbers);
  });
  // `attributes` is needed because a row can appear through a mere change of its style.
  watcher.observe(log, { childList: true, attributes: true, subtree: true });
  const own = newUserInfoFromProfile(newUserProfile({ id: '1', displayName: '我' }));
  test.receive({ lines: lines(101, 105).map((line) => (line.id === 103 ? { ...line, sender: own } : line)) });
  await expect.element(view.getByText('第105句')).toBeVisible();
  watcher.disconnect();
  // The first entry is the state while the next line is still hidden. Then 101 to 103 come in one
  // step, as 103 is the person's own, and 104 and 105 follow singly.
  expect(newest).toEqual(['99 100', '102 103', '103 104', '104 105']);
});

test('all lines can be reached', async () => {
  const { test, view, scroller } = await show();
  // Starts at 1, 105, 209, 313 and 417: five batches of 104 lines, 520 in all.
  for (let at = 1; at < 520; at += 104) test.receive({ lines: lines(at, at + 103) });
  await vi.waitFor(() => {
    // Repeated with each attempt, because reaching the top makes the list add older rows, which
    // moves the top further away. The browser limits a value beyond the end.
    scroller().scrollTop = -scroller().scrollHeight;
    expect(view.getByRole('log').element().childElementCount).toBe(520);
  }, 10_000);
});
