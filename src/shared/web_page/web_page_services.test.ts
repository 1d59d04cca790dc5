/*
 * Checks which addresses `WebPageServices` completes with ids, and when it finds that a page
 * cannot be shown. Each case builds its object through `services`, whose client answers from a
 * table instead of the network, so a case consists of an address, the prepared answers and the
 * expected result.
 */
import { expect, test, vi } from 'vitest';
import { HttpError, type HttpRequest } from '#platform/platform.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { WebPageServices } from './web_page_services.ts';

function services(
  answers: Record<string, { status?: number; headers?: Record<string, string> } | Error> = {},
) {
  const client = { clientInfo: () => '廊灯/1', deviceId: () => 'd1' };
  // An entry with the method, such as `HEAD` and the address, wins over one with the bare address,
  // which answers every method. An address without an entry gets an empty 200, and an `Error`
  // entry is thrown like a failed request.
  const send = vi.fn(async ({ url, method }: HttpRequest) => {
    const answer = answers[`${method} ${url}`] ?? answers[url] ?? {};
    if (answer instanceof Error) throw answer;
    return { status: 200, headers: {}, body: new Uint8Array(), text: () => '', ...answer };
  });
  const own = { development: false, ownWebHosts: ['own.example'] };
  return new WebPageServices(own, new FakeSession('7'), client, { send });
}

// In the first case the address already names user 8. The session's 7 must replace it in place,
// while `tab` stays and the client's name is percent-encoded, its slash as `%2F`.
test.each([
  [
    'own pages learn who asks, but never the token',
    'https://own.example/shop?userId=8&tab=2',
    'https://own.example/shop?userId=7&tab=2&client=%E5%BB%8A%E7%81%AF%2F1&deviceId=d1',
  ],
  ['foreign pages get nothing', 'https://a.example/?userId=8', 'https://a.example/?userId=8'],
  ['own hosts without encryption get nothing', 'http://own.example/', 'http://own.example/'],
  ['look-alike hosts get nothing', 'https://own.example.a.example/', 'https://own.example.a.example/'],
])('%s', (_, address, complete) => {
  expect(services().completeAddress(new URL(address)).href).toBe(complete);
});

const page = 'https://a.example/';
const failure = (kind: 'unreachable' | 'timeout') => new HttpError(kind, false, '');

// A relative `location` counts from the address that sent it, so `/b` leads to the entry for page
// `b`. The endless way must end with null although the signal never aborts.
test.each([
  ['nothing wrong', {}, null],
  ['no server', { [page]: failure('unreachable') }, 'unreachable'],
  ['a slow server may still answer a browser', { [page]: failure('timeout') }, null],
  ['no frames', { [page]: { headers: { 'x-frame-options': 'SAMEORIGIN' } } }, 'refused'],
  [
    'frames of others only',
    {
      [page]: {
        headers: { 'content-security-policy': "img-src *; frame-ancestors 'self' https://b.example" },
      },
    },
    'refused',
  ],
  [
    'the newer header counts',
    { [page]: { headers: { 'content-security-policy': 'frame-ancestors *', 'x-frame-options': 'deny' } } },
    null,
  ],
  [
    'the last of several addresses counts',
    {
      [page]: { status: 302, headers: { location: '/b' } },
      [`${page}b`]: { headers: { 'x-frame-options': 'deny' } },
    },
    'refused',
  ],
  [
    'a way that leads out of the encryption',
    { [page]: { status: 301, headers: { location: 'http://a.example/' } } },
    'refused',
  ],
  ['an endless way', { [page]: { status: 301, headers: { location: page } } }, null],
])('finds out whether a page can be shown: %s', async (_, answers, problem) => {
  expect(await services(answers).findProblem(new URL(page), new AbortController().signal)).toBe(problem);
});

const own = 'https://own.example/help';

// The bare address gives 404 to every method. The `HEAD` entry leaves other methods with the
// default 200, so the 405 alone must not count as a problem.
test.each([
  ['the application stands in for an own page', own, { [own]: { status: 404 } }, 'unreachable'],
  ['unless the server only refuses HEAD', own, { [`HEAD ${own}`]: { status: 405 } }, null],
  ['a foreign page shows it itself', page, { [page]: { status: 404 } }, null],
])('a page that answers with an error: %s', async (_, address, answers, problem) => {
  const found = await services(answers).findProblem(new URL(address), new AbortController().signal);
  expect(found).toBe(problem);
});
