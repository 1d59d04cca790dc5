import { textTable } from '#core/text_table.ts';

/** The query parameters that the service's own pages get. */
export const addressKeys = textTable({ client: 'client', deviceId: 'deviceId', userId: 'userId' });

/**
 * The messages between the application and the service's own pages: texts such as `title::商城`, sent by
 * `postMessage`. The message type stands before the first separator.
 */
export const bridge = textTable({
  separator: '::',

  // from the page
  title: 'title',
  /** The height of the page's whole content, in pixels. */
  height: 'height',
  /** The loading progress, from 0 to 100. */
  progress: 'progress',
  /** The answer to `stepBack`: 1 when the page has closed something, else 0. */
  steppedBack: 'steppedBack',
  /** Asks the application to open a link, to one of its own pages or a web page. */
  open: 'open',
  /** The page has changed what the person owns or wears. */
  changed: 'changed',
  close: 'close',

  // to the page
  /** Asks the page to report its title and height. */
  hello: 'hello',
  /** Back was pressed. The page closes what is open inside it, and answers. */
  stepBack: 'stepBack',

  /** Sent by the page to request the session. The answer is JSON with `userId` and `token`, or `null`. */
  session: 'session',
});
