/*
 * Sends real HTTP requests to a sandbox on loopback and checks the replies, from parameters and
 * sessions to switches and paging. Each test gets its own sandbox with the two small answers
 * below, and a token for its first person. Requests to the services go through `ask`, which finds
 * port and point in the deployment as the application would read it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { readAppConfig } from '#data/app_config.ts';
import type { RequestKind } from '#net/gateway.ts';
import { signGatewayRequest } from '#net/request_signer.ts';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';
import { type AnswersOf, pageOf } from './answers.ts';
import { refuse } from './refusal.ts';

const wire = { greet: 'people/greet', follow: 'people/follow', userId: 'userId', text: 'text' };

/**
 * `greet` returns a string, which becomes `data`; `follow` returns nothing, which arrives as
 * `data: null`.
 */
const answers: AnswersOf = ({ world }) => ({
  [wire.greet]: ({ params, person }) => `${person.name}: ${params.text(wire.text)} ${params.int('count')}`,
  [wire.follow]({ params, person }) {
    const other = world.people.find(params.text(wire.userId));
    if (!other) throw refuse(404, '找不到这个人');
    // `follow` reports false for a repeated follow. The third argument of `refuse` reaches the
    // client as `data`.
    if (!world.people.follow(person, other)) throw refuse(13021, '已经关注了', { userId: other.id });
  },
});

let sandbox: Sandbox;
let token: string;

beforeEach(async () => {
  sandbox = await startSandbox({ answers: [answers] });
  // The first person must be the one whose name `hello` contains and whose id is 10001, since
  // tests below rely on both.
  token = sandbox.sessions.open(sandbox.world.people.all[0]!);
});
afterEach(() => sandbox.release());

/**
 * Resolves to the status and the parsed body. The default of `as` is read at each call, so it is
 * the current test's token; an empty string sends no token header. For a signed request the
 * signer's result is spread last and replaces fields of the same name, and it always carries
 * `query`, whatever the path.
 */
async function ask(kind: RequestKind, path: string, request: RequestInit = {}, as = token) {
  const { services, signing } = readAppConfig(sandbox.deployment);
  const { port, point } = services[kind]!;
  const response = await fetch(`http://127.0.0.1:${port}/${point}/${path}`, {
    method: 'POST',
    headers: as ? { authToken: as } : {},
    ...request,
    ...(kind === 'signed' && signGatewayRequest(signing, path, as, query)),
  });
  return [response.status, await response.json()];
}

/**
 * The text contains `&`, which must travel as `%26` or it would end the parameter early.
 */
const query = `${wire.text}=${encodeURIComponent('你好 & 再见')}&count=3`;
const hello = '林晚晴: 你好 & 再见 3';

// The same two parameters travel as a JSON body, a query string, a signed body and a form body.
// `count` is a number only in the JSON, so `params.int` has to take both a number and a string.
test.each<[RequestKind, string, RequestInit]>([
  ['plain', wire.greet, { body: JSON.stringify({ text: '你好 & 再见', count: 3 }) }],
  ['live', `${wire.greet}?${query}`, { method: 'GET' }],
  ['signed', wire.greet, {}],
  ['chat', wire.greet, { body: query }],
])('reads the parameters and the person of a %s request', async (kind, path, request) => {
  expect(await ask(kind, path, request)).toEqual([200, { code: 'OK', data: hello }]);
});

test('refuses calls with the codes that the application distinguishes', async () => {
  // Without `userId`, `JSON.stringify` leaves the key out and the body is `{}`.
  const follow = (userId?: string, as?: string) =>
    ask('plain', wire.follow, { body: JSON.stringify({ userId }) }, as);
  const other = sandbox.world.people.add('新朋友');
  expect(await follow(other.id)).toEqual([200, { code: 'OK', data: null }]);
  expect(await follow(other.id)).toEqual([
    422,
    { code: 13021, message: '已经关注了', data: { userId: other.id } },
  ]);
  expect(await follow()).toMatchObject([422, { message: expect.stringContaining('userId') }]);
  // An unknown token is refused before the answer runs. Without a token, the call is refused only
  // when the answer reads `person`.
  expect(await follow(other.id, 'ended')).toMatchObject([401, { code: 401 }]);
  expect(await follow(other.id, '')).toMatchObject([401, { code: 401 }]);
  expect(await ask('plain', 'no/such/path')).toMatchObject([404, {}]);
});

test('a session stays valid in the next run of the sandbox, until it ends', async () => {
  const next = await startSandbox();
  // `toBe` compares identity: the session leads to the person object of the new world, not to a
  // copy from the old one.
  expect(next.sessions.personOf(token)).toBe(next.world.people.find('10001'));
  next.sessions.close(token);
  expect(next.sessions.personOf(token)).toBeUndefined();
  await next.release();
});

test('the switches disturb the next calls and count them', async () => {
  const greet = () => ask('chat', wire.greet, { body: query });
  const { switches } = sandbox;
  switches.drop(wire.greet);
  await expect(greet()).rejects.toThrow();
  expect(await greet()).toMatchObject([200, {}]);
  switches.refuse(wire.greet, 60012, '余额不足', 1);
  expect(await greet()).toMatchObject([422, { code: 60012, message: '余额不足' }]);
  switches.delay(wire.greet, 80);
  const askedAt = performance.now();
  expect(await greet()).toMatchObject([200, {}]);
  // The bound lies 5 ms below the delay, because a timer can fire slightly early by this clock.
  expect(performance.now() - askedAt).toBeGreaterThan(75);
  // One dropped, one refused and two answered calls: disturbed calls count too.
  expect(switches.count(wire.greet)).toBe(4);
  const origin = `http://127.0.0.1:${sandbox.deployment.services.plain.port}`;
  const byHand = (body: object) =>
    fetch(`${origin}/switches`, { method: 'POST', body: JSON.stringify(body) }).then(({ status }) => status);
  expect(await byHand({ refuse: [wire.greet, 60012, '余额不足'] })).toBe(200);
  expect(await greet()).toMatchObject([422, { code: 60012 }]);
  // The gateway itself calls `enter` on the switches, but a request by hand may not.
  expect(await byHand({ enter: [wire.greet] })).toBe(400);
  expect(await byHand({ reset: [] })).toBe(200);
  expect(switches.count(wire.greet)).toBe(0);
});

test('a call with a dropped reply was carried out', async () => {
  const [me, other] = [sandbox.world.people.all[0]!, sandbox.world.people.add('新朋友')];
  sandbox.switches.drop(wire.follow);
  await expect(ask('plain', wire.follow, { body: JSON.stringify({ userId: other.id }) })).rejects.toThrow();
  // The client saw only a broken connection, yet the follow is in the world, because the reply is
  // dropped after the answer has run.
  expect(sandbox.world.people.follows(me, other)).toBe(true);
});

test('answers the health check', async () => {
  const origin = `http://127.0.0.1:${sandbox.deployment.services.plain.port}`;
  expect(await (await fetch(`${origin}/auok`)).text()).toBe('IAMOK');
});

// In the second case the page ends at 2 + 2 = 4, the length of the list, so `next` is -1 and not
// 4.
test.each([
  ['the first page', 0, { items: [1, 2], next: 2 }],
  ['the last page, full to the end', 2, { items: [3, 4], next: -1 }],
  ['behind the end', 9, { items: [], next: -1 }],
])('cuts a page out of a list: %s', (_, position, page) => {
  expect(pageOf([1, 2, 3, 4], position, 2)).toEqual(page);
});
