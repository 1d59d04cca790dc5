/*
 * Renders message rows and gift notices and checks their text, their buttons and the timing of the
 * sending indicator. `show` supplies the time service that the indicator needs, with a clock that
 * differs from the device's. The notices are rendered without it.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { type ChatMessage, ChatMessageStatus as Status } from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire as wire } from '#data/chat/wire.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { chatMessage } from '#testing/chat_messages.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { ChatMessageRow, ChatNoticeRow } from './chat_message_row.tsx';
import { texts } from './texts.ts';

const AHEAD = 3_600_000;
/** The server clock is an hour ahead of the device's. */
const clock = { currentServerTime: () => Date.now() + AHEAD };
/**
 * The cast lets an object with one method pass for the whole service, so a row that called
 * anything else on it would fail here.
 */
const holders = new HolderScope().lend(NtpTimeService, clock as NtpTimeService);
/**
 * Built from local date parts, where month 2 is March, so the expected 08:30 does not depend on
 * the machine's time zone.
 */
const morning = new Date(2024, 2, 5, 8, 30).getTime();

/**
 * The message is the person's own unless `changes`, spread last, names another sender. Message
 * times are in seconds, hence the division.
 */
function show(changes: Partial<ChatMessage>, onResend = () => {}) {
  const message = chatMessage(morning / 1000, { senderId: 'me', ...changes });
  return render(
    <HolderProvider scope={holders}>
      <ChatMessageRow message={message} bubble="话" peerAvatar="他" ownAvatar="我" onResend={onResend} />
    </HolderProvider>,
  );
}

test.each<[string, Partial<ChatMessage>, string]>([
  ['sent', {}, '话2024年3月5日 08:30我'],
  ['received', { senderId: 'peer' }, '他话2024年3月5日 08:30'],
  [
    'refused, with a reason',
    { status: Status.blocked, statusNote: '已拒收' },
    '话2024年3月5日 08:30已拒收我',
  ],
  ['refused without one', { status: Status.blocked }, `话2024年3月5日 08:30${texts.blocked}我`],
  [
    'failed, with the reason already shown',
    { status: Status.failed, statusNote: '没有网络' },
    '话2024年3月5日 08:30我',
  ],
])('shows the sender, time and delivery status of a message: %s', (_, changes, expected) => {
  // Comparing the whole text checks the order as well: an own avatar comes last, a peer's first,
  // and the note follows the time.
  expect(show(changes).element().textContent).toBe(expected);
});

test('tapping a failed message sends it again', async () => {
  const onResend = vi.fn();
  await show({ status: Status.failed }, onResend).getByRole('button', { name: texts.resend }).click();
  expect(onResend).toHaveBeenCalledOnce();
});

test.each([
  ['only after a second of sending', 300, 700],
  ['at once when sending has taken longer', 2000, -1000],
])('shows the sending indicator: %s', (_, elapsed, delay) => {
  // The status time is on the server's clock. Measured against `Date.now()`, 300 ms of sending
  // would give a delay of about an hour instead of 700 ms.
  const view = show({ status: Status.sending, statusTime: new Date(clock.currentServerTime() - elapsed) });
  const [appearance] = view.element().querySelector('.sending-marker')!.getAnimations();
  // A negative delay starts an animation partway through: 1000 − 2000 = −1000 means that the
  // marker is due already. The tolerance covers the time that rendering takes.
  expect(Math.abs(Number(appearance?.effect?.getTiming().delay) - delay)).toBeLessThan(200);
});

test('a notice names the gift, and opens it only where a page can show it', async () => {
  const notice = (content: object) =>
    chatMessage(morning / 1000, { kind: MessageBodyKind.notice.code, content: JSON.stringify(content) });
  const rose = notice({ [wire.giftId]: 4, [wire.name]: '玫瑰', [wire.count]: 3 });
  const onOpenGift = vi.fn();
  const view = render(<ChatNoticeRow message={rose} onOpenGift={onOpenGift} />);
  expect(view.element().textContent).toBe('2024年3月5日 08:30 你送出了玫瑰×3');
  await view.getByRole('button', { name: '玫瑰' }).click();
  expect(onOpenGift).toHaveBeenCalledWith(4);
  // Empty content gets the general gift name and a count of 1. With no gift id there is plain
  // text, although a handler is passed.
  render(<ChatNoticeRow message={notice({})} onOpenGift={onOpenGift} />);
  expect(view.element().textContent).toBe('2024年3月5日 08:30 你送出了礼物×1');
  expect(view.getByRole('button').elements()).toEqual([]);
});
