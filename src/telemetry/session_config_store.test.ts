/*
 * Checks what the store reads and writes at a start and how it describes the application. Each
 * test starts a store over settings in memory, with a real receiver on a plain event target in
 * place of the page's window. The stored values load asynchronously and independently of each
 * other, so the tests await or poll for them.
 */
import { expect, test, vi } from 'vitest';
import { Scope } from '#core/scope.ts';
import { SettingsStore } from '#data/settings_store.ts';
import type { DeviceFacts, SettingValue } from '#platform/platform.ts';
import { NativeTextReceiver } from './native_text_receiver.ts';
import { SessionConfigStore } from './session_config_store.ts';

const ORIGIN = 'http://127.0.0.1:4400';

/**
 * The default facts are declared further down, which works because a default is evaluated at the
 * call, after the whole module has run.
 */
function start(stored: Record<string, SettingValue> = {}, facts: DeviceFacts = pixel) {
  const scope = new Scope();
  const window = new EventTarget();
  const write = vi.fn(async (_name: string, _value: SettingValue | null) => {});
  const settings = new SettingsStore({ load: async () => new Map(Object.entries(stored)), write });
  const shell = scope.own(new NativeTextReceiver(window, ORIGIN));
  const device = { application: { name: 'lamp', version: '1.2.0', build: 10200 }, facts };
  const store = scope.own(new SessionConfigStore(settings, device, shell.texts));
  // Posts a message as the shell would; another origin imitates a foreign sender.
  const say = (data: unknown, origin = ORIGIN) =>
    window.dispatchEvent(new MessageEvent('message', { data, origin }));
  return { store, write, say, scope };
}

const pixel = {
  brand: 'Google',
  model: 'Pixel 9',
  systemName: 'Android',
  systemVersion: '16',
};

test('the first start creates an id and counts from one', async () => {
  const { store, write, scope } = start();
  // Nothing has been read yet directly after the construction, so the id is still empty.
  expect(store.deviceId()).toBe('');
  expect(await store.launchCount).toBe(1);
  // The 8 marks the UUID's version and the class after it the variant. The id loads apart from the
  // count, hence the polling.
  await expect.poll(() => store.deviceId()).toMatch(/^[\da-f]{8}-[\da-f]{4}-8[\da-f]{3}-[89ab]/);
  expect(write).toHaveBeenCalledWith('generated_id', store.deviceId());
  expect(write).toHaveBeenCalledWith('start_count', 1);
  scope.release();
});

test('a later start uses the stored id, even an empty one', async () => {
  // An empty id is stored text, not null, so it must be kept.
  const { store, write, scope } = start({ generated_id: '', start_count: 4, payment_handoff_failed: true });
  expect(await store.launchCount).toBe(5);
  await expect.poll(() => store.recordFacts.value['handoff']).toBe('fallback');
  // The count is the only write; a new id would appear here as a second one.
  expect(write.mock.calls).toEqual([['start_count', 5]]);
  scope.release();
});

test('describes the application, with fixed texts for unknown facts', async () => {
  const unknown = start({}, { brand: null, model: null, systemName: null, systemVersion: null });
  // Each null fact gets its fixed text, and the channel is the product's name until the shell
  // reports one. The application's own name, `lamp`, does not appear.
  expect(unknown.store.clientInfo()).toBe('Mobile (android; unknown; unknown) porchlight/10200 porchlight');
  unknown.scope.release();

  const { store, say, scope } = start();
  expect(store.clientInfo()).toContain('(Android; 16; Google Pixel 9)');
  // The arguments arrive as JSON text here, which the receiver must decode as well.
  say({ method: 'setChannel', arguments: '{"channel":"market"}' });
  expect(store.clientInfo()).toMatch(/ market$/);
  // Neither this foreign origin nor the unknown method below may replace the channel, although
  // both messages carry one.
  say({ method: 'setChannel', arguments: { channel: 'framed' } }, 'null');
  say({ method: 'other', arguments: { channel: 'other' } });
  expect(store.recordFacts.value['channel']).toBe('market');
  scope.release();
});
