/*
 * Tests the choice of drawn rows without a page, using made-up heights in place of measured ones.
 * One test scrolls through a growing history, the other adds messages below a fixed position.
 */
import { expect, test } from 'vitest';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { chatMessages } from '#testing/chat_messages.ts';
import { DrawnRows } from './drawn_rows.ts';

const SCREEN = 900;
/**
 * From 40 to 199 pixels, so the estimate of 68 is often wrong.
 */
const heightOf = ({ time }: ChatMessage) => 40 + ((time * 37) % 160);
const whole = (messages: readonly ChatMessage[]) =>
  messages.reduce((sum, message) => sum + heightOf(message), 0);

test('at any scroll position the visible rows are drawn, and few others', () => {
  const drawn = new DrawnRows();
  let first = 801;
  drawn.setMessages(chatMessages(first, 1000));
  const look = (from: number) => {
    // Rows are measured by their place in the part drawn before the call, so that part is kept for
    // the callback.
    const before = drawn.part.value.messages;
    drawn.look(from, SCREEN, (row) => heightOf(before[row]!));
  };
  let from = 0;
  for (let step = 0; step < 3000; step++) {
    const distance = step % 300 === 0 ? 9000 : (step * 7919) % 400;
    const { below, messages } = drawn.part.value;
    // The highest position possible. Drawn rows may reach beyond the estimated total, since their
    // heights become known only when they are dropped.
    const top = Math.max(below + whole(messages), from + drawn.ahead + SCREEN) - SCREEN;
    // Goes up for 600 steps, then down for 400, and never past either end.
    from = Math.max(0, Math.min(top, from + (step % 1000 < 600 ? distance : -distance)));
    look(from);
    look(from); // after a jump, rows have other heights than estimated
    const part = drawn.part.value;
    expect(part.below).toBeLessThanOrEqual(from);
    expect(part.hasOldest || part.below + whole(part.messages) >= from + SCREEN).toBe(true);
    expect(part.messages.length).toBeLessThan(110);
    // Loads older messages in time, as the real list would: 801, 601, 401, 201, 1.
    if (drawn.ahead < 3000 && first > 1) {
      first -= 200;
      drawn.setMessages(chatMessages(first, 1000));
    }
  }
  expect(first).toBe(1);
});

test('the rows in view stay drawn when many messages arrive below them', () => {
  const height = 68;
  const drawn = new DrawnRows();
  drawn.setMessages(chatMessages(1, 300));
  for (let row = 0; row <= 50; row++) drawn.look(row * height, 12 * height, () => height);
  // Row 50 from the end is message 250, and 12 rows fit the view.
  const inView = chatMessages(239, 250);
  for (let newest = 330; newest <= 600; newest += 30) {
    // Adds 30 rows of 68 pixels, 2040 in all. That is beyond the range in which rows stay drawn,
    // so the view has to move along with them.
    drawn.setMessages(chatMessages(1, newest));
    expect(drawn.part.value.messages).toEqual(expect.arrayContaining(inView));
    expect(drawn.part.value.messages.length).toBeLessThan(60);
  }
  // Never scrolled, so it is at the end and has to show the new messages.
  const atEnd = new DrawnRows();
  atEnd.setMessages(chatMessages(1, 300));
  atEnd.setMessages(chatMessages(1, 330));
  expect(atEnd.part.value.messages).toEqual(expect.arrayContaining(chatMessages(318, 330)));
});
