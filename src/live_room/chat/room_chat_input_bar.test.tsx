/*
 * Runs the chat's input bar in a browser page and checks what becomes of a text while it is sent,
 * after it was sent and after a refusal. `show` mounts the bar on a real `RoomChatFeed` whose
 * `sendRoomChatText` stays pending, so a test decides through `answers` when and how a send ends.
 * The draft lives in that feed and the recipient in `target`; both outlast the bar, which `Bar`
 * can close and open again. The last test leaves the bar out and mounts `RoomChatInput` with a
 * small component that shows its state.
 */
import { useState } from 'preact/hooks';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserInfoFromProfile } from '#data/people/user_info.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { newRoomChatLine, type RoomChatLine } from '#data/rooms/room_messages.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { TestRoom } from '#testing/test_room.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { texts } from '../texts.ts';
import { RoomChatFeed } from './room_chat_feed.ts';
import { RoomChatInput, useRoomChatInput } from './room_chat_input.ts';
import { RoomChatInputBar } from './room_chat_input_bar.tsx';

/**
 * A locator searches the page anew at each use, so the tests can share this one although each
 * renders its own bar.
 */
const field = page.getByLabelText(texts.sayHint);

/** Sending stays pending until the test answers it. */
function show() {
  const feed = releaseAfterTest(new RoomChatFeed(releaseAfterTest(new TestRoom().room), {} as never));
  // In the order of the calls: `answers[0]` ends the first send, `answers[1]` the second.
  const answers: { resolve: () => void; reject: (error: Error) => void }[] = [];
  // Replaces just the sending. `speak` and the draft keep their real code, which the tests rely on
  // when a text is cleared or restored.
  const say = vi
    .spyOn(feed, 'sendRoomChatText')
    .mockImplementation(() => new Promise((resolve, reject) => answers.push({ resolve, reject })));
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomChatFeed, feed)
    .lend(CurrentUserStore, { profile: new ValueHolder({ quickPhrases: ['晚上好'] }) } as never);
  // `Bar` reads this while rendering, so a test changes the recipient by assigning `target.value`.
  const target = releaseAfterTest(new ValueHolder<RoomChatLine | null>(null));
  const noAnswer = () => {
    target.value = null;
  };
  // Once closed, the bar gives way to a button that fills the screen. Its text tells the tests
  // that `onClose` ran, and a click on it opens the bar again at a point the test can choose.
  const Bar = () => {
    const [open, setOpen] = useState(true);
    if (!open)
      return (
        <button type="button" style={{ position: 'fixed', inset: 0 }} onClick={() => setOpen(true)}>
          已关闭
        </button>
      );
    return <RoomChatInputBar target={target.value} onNoAnswer={noAnswer} onClose={() => setOpen(false)} />;
  };
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <Bar />
      </LayerHost>
    </HolderProvider>,
  );
  const send = () => page.getByRole('button', { name: texts.send }).click();
  return { feed, say, answers, send, target };
}

/**
 * Each call makes a new object. The bar compares recipients by identity, so two lines from the
 * same person would still count as different targets.
 */
const lineOf = (id: string, displayName: string) => {
  const sender = newUserInfoFromProfile(newUserProfile({ id, displayName }));
  return newRoomChatLine({ kind: 'chat', text: '晚上好', sender });
};

test('the person sees that a line is being sent, can go on writing, and loses nothing', async () => {
  const { say, answers, send } = show();
  await field.fill('第一句');
  await send();
  await expect.element(page.getByPlaceholder(texts.sending)).toBeVisible();
  await field.fill('第二句');
  // The draft holds the second text by now, so this success must not close the bar; otherwise the
  // next `send` would find no button.
  answers[0]!.resolve();
  await send();
  expect(say.mock.calls.map(([text]) => text)).toEqual(['第一句', '第二句']);
  answers[1]!.resolve();
  await expect.element(page.getByText('已关闭')).toBeVisible();
});

test('the bar stays open for the person who is about to answer somebody by now', async () => {
  const { answers, send, target } = show();
  await field.fill('大家好');
  await send();
  // The send began with the recipient `null`. As the bar now has another one, the success that
  // follows must leave it open although the draft is empty.
  target.value = lineOf('1', '阿树');
  answers[0]!.resolve();
  // Waits for the send to end. Without this the next check could pass before the bar had a chance
  // to close.
  await expect.element(page.getByPlaceholder(texts.sending)).not.toBeInTheDocument();
  await expect.element(field).toBeVisible();
});

test('a refused line shows its error and is restored, even when the bar is closed', async () => {
  const { feed, answers, send } = show();
  await field.fill('你好');
  await send();
  await send(); // sending an empty text closes the bar
  await expect.element(page.getByText('已关闭')).toBeVisible();
  answers[0]!.reject(new Error('慢一点'));
  await expect.element(page.getByText('慢一点')).toBeVisible();
  // The draft belongs to the feed, so the text can come back after the bar itself is gone.
  expect(feed.draft.value).toBe('你好');
});

test('tapping on where the bar has opened sends no phrase', async () => {
  const { say, send } = show();
  const phrase = page.getByRole('button', { name: '晚上好' });
  // Measured before closing, while the phrase is still on the page. The button that replaces the
  // bar starts at the window's corner, so these coordinates also serve as a position inside it.
  const { left: x, top: y } = phrase.element().getBoundingClientRect();
  await send(); // an empty text closes the bar
  await page.getByText('已关闭').click({ position: { x: x + 9, y: y + 9 } });
  // Half the time is too short for a tap to count. The full `SEEN_MS` awaited further down brings
  // the total to at least one and a half times that span, after which the same tap must send.
  await new Promise((resolve) => setTimeout(resolve, SEEN_MS / 2));
  await phrase.click({ position: { x: 9, y: 9 } });
  expect(say).not.toHaveBeenCalled();
  await new Promise((resolve) => setTimeout(resolve, SEEN_MS));
  await phrase.click();
  await expect.poll(() => say.mock.calls.length).toBe(1);
});

test('replies to the person tapped last, or to nobody', async () => {
  const { say, send, target } = show();
  target.value = lineOf('1', '阿树');
  await expect.element(page.getByText('@阿树')).toBeVisible();
  target.value = lineOf('2', '小雨');
  await field.fill('你也好');
  await send();
  // The recipient is still set after sending: only `noAnswer` clears it, and then the bar passes
  // `undefined` in place of `null`.
  expect(say).toHaveBeenLastCalledWith('你也好', target.value);
  await page.getByRole('button', { name: texts.noAnswer }).click();
  await field.fill('大家好');
  await send();
  expect(say).toHaveBeenLastCalledWith('大家好', undefined);
});

test('on a screen enlarged to 200 % an answer can be read, however long the name is', async () => {
  const { target } = show();
  (page.getByTestId('view').element() as HTMLElement).style.width = '214px';
  target.value = lineOf('1', '在桥头看灯的小树同学');
  await expect.element(page.getByText('@在桥头')).toBeVisible();
  await field.fill('第三盏灯');
  const input = field.element();
  // `scrollWidth` exceeds `clientWidth` as soon as some text is cut off, so zero means that the
  // whole answer fits beside the recipient.
  expect(input.scrollWidth - input.clientWidth).toBe(0);
});

test.each([
  [false, '在说'],
  [true, texts.chatOff],
])('a tap opens the input unless the host has switched the chat off: %s', async (chatOff, seen) => {
  const entry = releaseAfterTest(new ValueHolder({ chatOff }));
  // The input and the host share one stack. `Speaker` never renders `texts.chatOff`, so that
  // message can reach the page only through the layers.
  const layers = releaseAfterTest(new LayerStack());
  const chatInput = releaseAfterTest(new RoomChatInput({ entry } as never, layers));
  const holders = releaseAfterTest(new HolderScope()).lend(RoomChatInput, chatInput);
  const Speaker = () => {
    const { speaking, speak } = useRoomChatInput();
    return speaking ? (
      <p>在说</p>
    ) : (
      <button type="button" onClick={() => speak(null)}>
        说
      </button>
    );
  };
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <Speaker />
      </LayerHost>
    </HolderProvider>,
  );
  await page.getByRole('button', { name: '说' }).click();
  await expect.element(page.getByText(seen)).toBeVisible();
  // With the chat off the button is still there; otherwise the paragraph has taken its place.
  expect(page.getByRole('button', { name: '说' }).elements()).toHaveLength(chatOff ? 1 : 0);
});
