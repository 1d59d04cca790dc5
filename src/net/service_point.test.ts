/*
 * Checks that both input formats lead to the same service point, that malformed answers are
 * refused with a telling message, and how endpoints are built and ranked from such points.
 */
import { expect, test } from 'vitest';
import { endpointsOf } from './endpoint.ts';
import {
  readServicePointFromAnswer,
  readServicePointFromConfig,
  type ServicePoint,
  writeServicePoint,
} from './service_point.ts';

const answer = {
  domain: 'a.example',
  backup: ['b.example'],
  sp: [{ protocol: 'https:443', ip: ['10.0.0.1'] }],
};
const point: ServicePoint = {
  domains: ['a.example', 'b.example'],
  addresses: ['10.0.0.1'],
  scheme: 'https',
  port: 443,
  point: '/',
  direct: false,
};

test('reads an answer, a deployment entry and its own stored form', () => {
  // The sample has neither a prefix nor a direct flag, so this also covers their defaults, '/' and
  // false.
  expect(readServicePointFromAnswer(answer)).toEqual(point);
  expect(readServicePointFromConfig(writeServicePoint(point))).toEqual(point);
  expect(readServicePointFromAnswer({ domain: 'a', sp: [{ protocol: 'http:8080', point: 'x' }] })).toEqual({
    domains: ['a'],
    addresses: [],
    scheme: 'http',
    port: 8080,
    point: 'x',
    direct: false,
  });
});

test.each([
  ['No service points', { ...answer, sp: [] }],
  ['Invalid protocol format: https', { ...answer, sp: [{ protocol: 'https' }] }],
  ['Invalid protocol format: https:x', { ...answer, sp: [{ protocol: 'https:x' }] }],
  ['Invalid protocol format: a:1:2', { ...answer, sp: [{ protocol: 'a:1:2' }] }],
])('refuses an answer: %s', (message, entry) => {
  expect(() => readServicePointFromAnswer(entry)).toThrow(message);
});

test("host names rank before bare IP addresses, which need the service's name", () => {
  // The empty domain must be skipped without using up a rank: b.example gets 1, not 2.
  const services = new Map([
    ['api.example', { ...point, domains: ['a.example', '', 'b.example'], point: '/v1/' }],
    ['old.example', { ...point, domains: [], addresses: ['::1'], scheme: 'http', point: '' }],
  ]);
  const seen = endpointsOf(services).map(({ baseUrl, rank, origin }) => [baseUrl, rank, origin.hostHeader]);
  // Ranks start again at 0 for each service. The URL drops port 443 for https, where it is the
  // default, but keeps it for http; an IPv6 address gets brackets, and an empty prefix becomes a
  // slash.
  expect(seen).toEqual([
    ['https://a.example/v1/', 0, null],
    ['https://b.example/v1/', 1, null],
    ['https://10.0.0.1/v1/', 2, 'api.example'],
    ['http://[::1]:443/', 0, 'old.example'],
  ]);
});
