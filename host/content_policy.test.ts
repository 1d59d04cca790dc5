/*
 * Builds policies with contentPolicy for small made-up deployments and compares the sources of
 * single directives. One test covers a normal deployment, the other a development one with a
 * hostile domain.
 */
import { expect, test } from 'vitest';
import type { ServerEntry } from '#data/app_config.ts';
import { contentPolicy } from './content_policy.ts';

const service = (protocol: 'http' | 'https', domain: string): ServerEntry => ({
  name: 'a',
  protocol,
  domain: [domain],
  ip: [],
  port: 1,
  point: 'a',
  direct: false,
});
/**
 * Takes the text from the name up to the next semicolon and splits it at spaces. A directive that
 * the policy lacks gives null and makes the test throw.
 */
const sourcesOf = (policy: string, name: string) =>
  new RegExp(`${name} ([^;]*)`).exec(policy)![1]!.split(' ');

test('a deployment loads pictures, media and pages over https, and only its own scripts', () => {
  const deployment = { development: false, services: { plain: service('https', 'a.example') } };
  const policy = contentPolicy({ ...deployment, mediaHosts: [] });
  expect(sourcesOf(policy, 'img-src')).toEqual(["'self'", 'data:', 'blob:', 'https:']);
  expect(sourcesOf(policy, 'frame-src')).toEqual(['https:']);
  expect(sourcesOf(policy, 'connect-src')).toEqual(["'self'", 'https:', 'wss:']);
  expect(sourcesOf(policy, 'script-src')).toEqual(["'self'"]);
  expect(policy).not.toMatch(/unsafe|http:/);
  // A list of media hosts takes the place of the general https: source.
  const limited = contentPolicy({ ...deployment, mediaHosts: ['*.media.example'] });
  expect(sourcesOf(limited, 'img-src')).toEqual(["'self'", 'data:', 'blob:', 'https://*.media.example']);
});

test('development adds its own hosts, and no text that could change the policy', () => {
  // The second domain holds a semicolon, which would end the directive and begin another
  // script-src. It must be left out entirely.
  const services = { plain: service('http', 'test.local'), live: service('http', 'x; script-src *') };
  const policy = contentPolicy({ development: true, services, mediaHosts: [] });
  expect(sourcesOf(policy, 'frame-src')).toEqual([
    'https:',
    'http://127.0.0.1:*',
    'http://localhost:*',
    'http://test.local:*',
  ]);
  expect(sourcesOf(policy, 'connect-src')).toContain('ws://test.local:*');
  expect(policy.match(/script-src/g)).toHaveLength(1);
});
