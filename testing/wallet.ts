/*
 * Builds the real wallet store for user 'u1' on fakes, with a balance of 100 coins, and registers
 * it for release after the test.
 */
import { WalletStore } from '#account/coins/wallet_store.ts';
import { walletWire } from '#account/wire.ts';
import { FakeGateway } from './fake_gateway.ts';
import { FakeSession } from './fake_session.ts';
import { fakeHeldLocks } from './fake_window_locks.ts';
import { RecordedTelemetry } from './recorded_telemetry.ts';
import { releaseAfterTest } from './release_after_test.ts';

/** The real wallet, for tests of purchases. */
export function newWallet(): WalletStore {
  const gateway = new FakeGateway({ [walletWire.balancePath]: { coins: 100, secondBalance: 0 } });
  // A new lock table for each wallet keeps one from waiting for another.
  const options = { holdWindowLock: fakeHeldLocks() };
  return releaseAfterTest(new WalletStore(new FakeSession('u1'), gateway, new RecordedTelemetry(), options));
}
