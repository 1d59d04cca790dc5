import { effect } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { isOutOfSight, type Platform } from '#platform/platform.ts';

/** Whether the person looks at the application while its services can be reached. Views then load outdated data. */
export class Attention {
  private readonly scope = new Scope();
  readonly here = this.scope.own(new ValueHolder(true));

  constructor({ lifecycle, connectivity }: Pick<Platform, 'lifecycle' | 'connectivity'>) {
    const look = () => {
      this.here.value = !isOutOfSight(lifecycle) && connectivity.network.value !== 'none';
    };
    this.scope.own(effect(look));
    // The network may return without having been reported as lost: then it counts as a new look.
    const lookAgain = () => {
      this.here.value = false;
      look();
    };
    this.scope.own(connectivity.restored.listen(lookAgain));
  }

  release(): void {
    this.scope.release();
  }
}
