/*
 * Checks which links `PageLinkOpener` opens, whether as a web page or through `openOwn`, and which
 * toast explains a refusal.
 */
import { expect, test, vi } from 'vitest';
import { RouteName } from '#data/route_name.ts';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { PageLinkOpener } from './open_link.ts';

const development = { development: true, ownWebHosts: ['127.0.0.1:4500'] };

test('an empty link shows a message', () => {
  const layers = new LayerStack();
  new PageLinkOpener(development, { push: async () => undefined, layers }).open('');
  expect(layers.toasts.current.value?.text).toBe('这里没有链接');
});

// Scripts, files and `data:` texts are already unknown to `readLink`. Plain http gets as far as
// `isWebAddress`, where port 22 fails and the configured 4500 passes, but only with `development`
// set. Rows without a fifth entry use the `development` configuration above.
test.each([
  ['a web page', 'https://a.example/x?y=1', true],
  ['plain http', 'http://a.example/', false],
  ['plain http of another port than the configured one', 'http://127.0.0.1:22/', false],
  ['plain http of a development server', 'http://127.0.0.1:4500/x', true],
  ['plain http in a deployment', 'http://127.0.0.1:4500/x', false, { ...development, development: false }],
  ['a script', 'javascript:alert(1)', false],
  ['a file', 'file:///etc/passwd', false],
  ['text in place of a page', 'data:text/html,<b>x', false],
  ['no address at all', '你好', false],
  ['a page of the application', 'live://room?id=7', true],
])('opens or refuses %s', (_, link, opened, config = development) => {
  const layers = new LayerStack();
  const push = vi.fn(async () => undefined);
  const openOwn = vi.fn(async () => {});
  const opener = new PageLinkOpener(config, { push, layers }, openOwn);
  expect(opener.open(link)).toBe(opened);
  // Tells the two ways of opening apart: a web page is pushed, any other accepted link goes to
  // `openOwn`, and no link does both.
  const web = opened && link.startsWith('http');
  expect(push.mock.calls).toEqual(web ? [[RouteName.webPage, { address: new URL(link) }]] : []);
  expect(openOwn).toHaveBeenCalledTimes(opened && !web ? 1 : 0);
  expect(layers.toasts.current.value?.text).toBe(opened ? undefined : '这个链接不能打开');
});
