import { textTable } from '#core/text_table.ts';

/** What the service's own pages find in their address. */
export const addressKeys = textTable({ client: 'client', deviceId: 'deviceId', userId: 'userId' });

/**
 * Between the application and the service's own pages go texts like `title::商城`, by `postMessage`. What a
 * message is about stands before the first separator.
 */
export const bridge = textTable({
  separator: '::',

  // from the page
  title: 'title',
  /** Of its whole content, in pixels. */
  height: 'height',
  /** From 0 to 100, while it gets ready. */
  progress: 'progress',
  /** The answer to `stepBack`: 1 when there was something to close inside the page, else 0. */
  steppedBack: 'steppedBack',
  /** A link for the application to open: one of its own or another page. */
  open: 'open',
  /** It has changed something of the person: what they own or wear. */
  changed: 'changed',
  close: 'close',

  // to the page
  /** Asks it to tell of itself. */
  hello: 'hello',
  /** Back was pressed: it closes what is open inside, and answers. */
  stepBack: 'stepBack',

  /** From the page a question, to the page the answer: JSON with `userId` and `token`, or `null`. */
  session: 'session',
});
