import { afterAll, beforeAll, expect, test } from 'vitest';
import { paymentWire } from '#account/wire.ts';
import { readAppConfig } from '#data/app_config.ts';
import { readLink } from '#shared/links/read_link.ts';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';
import { webPageUrl, webPageUrls } from './addresses.ts';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.release());

const link = /(?:href|src)="([^"]+)"/g;

test('every page that is used anywhere exists, with everything that it links to', async () => {
  const { agreements } = readAppConfig(sandbox.deployment);
  const wanted = new Set([
    ...Object.values(agreements),
    ...Object.values(webPageUrls(sandbox.deployment)),
    webPageUrl(sandbox.deployment, 'coins'),
    webPageUrl(sandbox.deployment, 'room'),
    ...sandbox.world.media.banners.map(({ name }) => webPageUrl(sandbox.deployment, name)),
  ]);
  for (const url of wanted) {
    const answer = await fetch(url);
    expect(answer.status, url).toBe(200);
    if (!answer.headers.get('content-type')?.startsWith('text/html')) continue;
    for (const [, target] of (await answer.text()).matchAll(link)) {
      const { href, protocol } = new URL(target!, url);
      if (protocol === 'http:') wanted.add(href);
      else expect(['room', 'person', 'coins', 'outside'], href).toContain(readLink(href).kind);
    }
  }
  expect(wanted.size).toBeGreaterThan(15);
});

test.each(['toString', '../web_pages_handler', 'api/labels'])('"%s" is no page', async (path) => {
  expect((await fetch(webPageUrl(sandbox.deployment, path))).ok).toBe(false);
});

test('an order that is paid again after a lost answer adds its coins once', async () => {
  const { orders, people } = sandbox.world;
  const person = people.all[1]!;
  const { coins } = person;
  const body = JSON.stringify({ [paymentWire.orderId]: orders.create(person, 600) });
  const pay = () => fetch(webPageUrl(sandbox.deployment, 'api/pay'), { method: 'POST', body });
  expect([(await pay()).ok, (await pay()).ok, person.coins - coins]).toEqual([true, true, 60]);
});

test('a label is paid for once, then worn', async () => {
  const [person] = sandbox.world.people.all;
  person!.coins = 100;
  const authorization = sandbox.sessions.open(person!);
  const wear = async (id: number) => {
    const url = webPageUrl(sandbox.deployment, 'api/wear');
    const answer = await fetch(url, {
      method: 'POST',
      headers: { authorization },
      body: JSON.stringify({ id }),
    });
    const { done, coins } = (await answer.json()) as { done: boolean; coins: number };
    return [done, coins, sandbox.world.labels.wornBy(person!)?.id];
  };
  expect(await wear(2)).toEqual([true, 12, 2]);
  expect(await wear(1)).toEqual([false, 12, 2]);
  expect(await wear(2)).toEqual([true, 12, 2]);
});
