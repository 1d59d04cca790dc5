import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { Connectivity } from '#platform/platform.ts';

/** Whether the service can be reached, for views that keep their data up to date. */
export class Reachability {
  private readonly scope = new Scope();
  readonly reachable = this.scope.own(new ValueHolder(true));

  constructor({ network, restored }: Connectivity) {
    const look = () => {
      this.reachable.value = network.value !== 'none';
    };
    this.scope.own(network.subscribe(look));
    // The network may return without having been reported as lost.
    const lookAgain = () => {
      this.reachable.value = false;
      look();
    };
    this.scope.own(restored.listen(lookAgain));
  }

  release(): void {
    this.scope.release();
  }
}
