/*
 * Checks who makes and who releases a holder: a maker runs at the first request for its class, and
 * the object belongs to the scope whose maker made it, whichever scope asked. A keyed scope lasts
 * as long as its key, and a new or missing key releases what it made.
 */
import { expect, test } from 'vitest';
import { HolderScope, KeyedHolderScope } from './holder_scope.ts';
import { ValueHolder } from './value_holder.ts';

class Wallet {
  released = false;
  constructor(readonly owner = '') {}
  release() {
    this.released = true;
  }
}
class Panel {
  constructor(readonly wallet: Wallet) {}
}

test('creates a holder at its first use, finds those of outer scopes, releases only its own', () => {
  const application = new HolderScope().provide(Wallet, () => new Wallet());
  const page = new HolderScope(application).provide(Panel, (holders) => new Panel(holders.get(Wallet)));
  // The page has no maker for Wallet, so the application's scope makes and owns it, and releasing
  // the page leaves it alone.
  const { wallet } = page.get(Panel);
  expect(page.get(Panel)).toBe(page.get(Panel));
  expect(() => page.get(ValueHolder)).toThrow('no ValueHolder');
  page.release();
  expect(wallet.released).toBe(false);
  application.release();
  expect(wallet.released).toBe(true);
});

test('replaces the scope when the key changes', () => {
  const account = new ValueHolder<string | undefined>('a');
  const keyed = new KeyedHolderScope(account, (key) =>
    new HolderScope().provideNow(Wallet, () => new Wallet(key)),
  );
  const first = keyed.current.value?.get(Wallet);
  // Subscribers run during this assignment, so the first wallet is already released on the next
  // line.
  account.value = 'b';
  expect(first).toMatchObject({ owner: 'a', released: true });
  const second = keyed.current.value?.get(Wallet);
  expect(second).toMatchObject({ owner: 'b', released: false });
  account.value = undefined;
  expect(keyed.current.value).toBeUndefined();
  expect(second?.released).toBe(true);
  keyed.release();
});
