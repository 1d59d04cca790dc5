import { networkInterfaces } from 'node:os';

/** Connections survive a shorter sleep. */
const MIN_SLEEP_MS = 2000;

/**
 * Notices a change of network and a sleep. Connections from before are often dead without an error. A large
 * correction of the clock also counts as a sleep.
 */
export class NetworkWatch {
  private last = describeNetwork();

  /** Whether one of them has happened since the last call. */
  hasChanged(): boolean {
    const before = this.last;
    this.last = describeNetwork();
    return (
      this.last.addresses !== before.addresses ||
      Math.abs(this.last.clockGap - before.clockGap) > MIN_SLEEP_MS
    );
  }
}

/** A sleep shows in the gap between two clocks, one of which stops. */
function describeNetwork() {
  const addresses = Object.values(networkInterfaces()).flatMap((all = []) =>
    all.map(({ address }) => address),
  );
  return { addresses: addresses.join(), clockGap: Date.now() - performance.now() };
}
