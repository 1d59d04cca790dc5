/*
 * Drives a `WebPage` through a real iframe whose script acts as an echo. A test says a message,
 * the frame posts it to its parent, and the page handles it as a name and a value separated by
 * `::`. What the page sends to the frame comes back as a title, so replies are read from
 * `page.title`. Delivery is asynchronous, so results are polled, and a check that something did
 * not happen comes after a later effect has been seen.
 */
import { expect, test, vi } from 'vitest';
import { type HttpClient, HttpError } from '#platform/platform.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { WebPage, type WebPageConfig } from './web_page.ts';
import { WebPageServices } from './web_page_services.ts';

/** A page that sends the messages the test tells it to, and reports those it gets as its title. */
const ECHO = `<script>
  addEventListener('message', ({ source, data }) => {
    if (source === parent) parent.postMessage(data.startsWith('say ') ? data.slice(4) : 'title::' + data, '*');
  });
</script>`;

/** Opens a page. The test's own host counts as the service's, a frame without an origin as foreign. */
async function open({
  own = true,
  started = true,
  send = () => new Promise(() => {}),
  ...config
}: Partial<WebPageConfig> & { own?: boolean; started?: boolean; send?: HttpClient['send'] } = {}) {
  // The default `send` never settles, so a request for the page's headers stays undecided and
  // reports no problem unless a test passes its own.
  const services = new WebPageServices(
    { development: true, ownWebHosts: [location.host] },
    new FakeSession('7'),
    { clientInfo: () => '', deviceId: () => '' },
    { send },
  );
  const onLink = vi.fn();
  const page = new WebPage({ address: new URL('https://a.example'), onLink, ...config }, services);
  if (started) page.start();
  releaseAfterTest(page);

  const frame = document.createElement('iframe');
  // Without `allow-same-origin` a sandboxed frame gets an opaque origin, which cannot match the
  // host listed as own.
  frame.sandbox.value = own ? 'allow-scripts allow-same-origin' : 'allow-scripts';
  frame.srcdoc = ECHO;
  // Registered before the frame is added, so that the event cannot be missed. The echo script has
  // to be listening before a test says anything.
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.body.append(frame);
  releaseAfterTest({ release: () => frame.remove() });
  await loaded;
  page.attach(frame);
  // The script removes the prefix: `say close::` arrives at the page as `close::`.
  const say = (message: string) => frame.contentWindow?.postMessage(`say ${message}`, '*');
  return { page, frame, onLink, say };
}

test('an own page reports its title, height and progress, and sends requests', async () => {
  const onChanged = vi.fn();
  const onClose = vi.fn();
  const { page, onLink, say } = await open({ onChanged, onClose });
  for (const message of [
    'title::一::二',
    'height::320',
    'progress::95',
    'open::live://room?id=7',
    'close', // ignored: it has no separator
    'unknown::',
    'changed::',
  ]) {
    say(message);
  }
  // `changed::` was said last and messages from one window arrive in order, so once it is seen,
  // those before it have been handled.
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  const { title, height, progress, answers } = page;
  // Only the first separator splits a message, so `title::一::二` gives the title `一::二`.
  expect([title, height, progress, answers].map(({ value }) => value)).toEqual(['一::二', 320, 95, true]);
  expect(onLink.mock.calls).toEqual([['live://room?id=7']]);
  expect(onClose).not.toHaveBeenCalled();
  say('close::');
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
});

// The expected text is the page's whole reply, name included, because the echo wraps it in a
// `title::` message.
test.each([
  ['where the page is to have it', true, 'session::{"userId":"7","token":"token of 7"}'],
  ['not elsewhere', false, 'session::null'],
])('the session is given on request, %s', async (_, givesToken, answer) => {
  const { page, say } = await open({ givesToken });
  say('session::');
  await expect.poll(() => page.title.value).toBe(answer);
});

test('a page that loads before the view’s first frame is heard', async () => {
  const { page, say } = await open({ givesToken: true, started: false });
  // Loading and a request both come before `start()` here. The later `start()` must keep the
  // progress at 100 and not begin again.
  page.loaded();
  say('session::');
  await expect.poll(() => page.title.value).toBe('session::{"userId":"7","token":"token of 7"}');
  page.start();
  expect(page.progress.value).toBe(100);
});

test('the messages of a foreign page are ignored, its title included', async () => {
  const onClose = vi.fn();
  const { page, say, onLink } = await open({ own: false, givesToken: true, onClose });
  for (const message of ['title::银行', 'open::https://a.example', 'session::', 'close::']) say(message);
  await expect.poll(() => page.progress.value).toBeGreaterThan(1); // the bar moves on by itself
  page.loaded();
  expect(page.progress.value).toBe(100);
  // A foreign page gets this fixed title and not the one it sent.
  await expect.poll(() => page.title.value).toBe('外部网页');
  // Joins the calls of both mocks, so one comparison shows that neither the link nor the close
  // message got through.
  expect([onLink, onClose].flatMap(({ mock }) => mock.calls)).toEqual([]);
});

test('an unreachable page behind an own page is reported', async () => {
  let online = true;
  const { page, frame, say } = await open({
    async send() {
      if (!online) throw new HttpError('unreachable', false, '');
      return { status: 200, headers: {}, body: new Uint8Array(), text: () => '' };
    },
  });
  say('title::帮助');
  await expect.poll(() => page.title.value).toBe('帮助');
  online = false;
  // Setting `srcdoc` loads a new document, so the listener comes first, and the page is told only
  // after the frame has loaded.
  const gone = new Promise((resolve) => frame.addEventListener('load', resolve));
  frame.srcdoc = '';
  await gone;
  page.loaded();
  // `expect.poll` gives up after one second by default; this check allows three.
  await expect.poll(() => page.problem.value, { timeout: 3000 }).toBe('unreachable');
  // The title 帮助 of the earlier page must not remain above the problem.
  expect(page.title.value).toBe('');
});

test('messages from other windows are ignored', async () => {
  const { page, say } = await open();
  // Sent by the test's own window, whose host counts as own, so the origin alone would let it
  // pass: the sender has to be the frame.
  window.postMessage('title::别处', '*');
  // The height takes a detour through the frame and arrives after the title above. Once it is
  // seen, the title has already been dropped.
  say('height::5');
  await expect.poll(() => page.height.value).toBe(5);
  expect(page.title.value).toBe('');
});
