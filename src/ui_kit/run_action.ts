import { Scope } from '#core/scope.ts';
import { GatewayError } from '#net/gateway.ts';
import type { LayerStack } from './layers/layer_stack.ts';
import { useLayers, useRouteListener } from './layers/use_layers.ts';
import { texts } from './texts.ts';
import { useController } from './use_controller.ts';

interface ActionOptions {
  /** False where the view itself shows that something is going on; touches do not wait then. */
  readonly overlay?: boolean;
  /** Actions with different keys run side by side, such as those of a list's rows. */
  readonly key?: unknown;
  /** Is told of a failure first; where it returns true, no notice follows. */
  readonly failed?: (error: unknown) => boolean;
}

/**
 * Runs what the person asked for. Meanwhile touches wait, and a second tap is no second action; a
 * failure is told with its own message. `done` gets the result, and the promise gives true, unless it
 * failed or the person has left the view.
 *
 *     onPress={() => runAction(() => account.rename(name), () => layer.close())}
 */
export type RunAction = <T>(
  action: () => Promise<T> | T,
  done?: (result: T) => void,
  options?: ActionOptions,
) => Promise<boolean>;

/** Nobody taps faster on purpose. */
export const DOUBLE_TAP_MS = 300;

export class ActionRunner {
  private readonly scope = new Scope();
  /** When the last action of each key began; a running one has not ended at any time. */
  private readonly begun = new Map<unknown, number>();

  constructor(private readonly layers: Pick<LayerStack, 'toast' | 'toasts'>) {}

  readonly run: RunAction = async (action, done, { overlay = true, key, failed } = {}) => {
    const start = performance.now();
    if (start - (this.begun.get(key) ?? Number.NEGATIVE_INFINITY) < DOUBLE_TAP_MS) return false;
    this.begun.set(key, Number.POSITIVE_INFINITY);
    // A dialog that closes itself and then acts has left before, not meanwhile.
    const leftBefore = this.scope.released;
    const left = () => this.scope.released && !leftBefore;
    const unblock = overlay ? this.layers.toasts.block() : () => {};
    if (!leftBefore) this.scope.own(unblock);
    const settle = () => {
      this.begun.set(key, start);
      if (leftBefore) unblock();
      else this.scope.drop(unblock);
    };
    try {
      const result = await action();
      settle(); // what follows may ask the person something
      if (left()) return false;
      done?.(result);
      return true;
    } catch (error) {
      settle();
      if (!left() && !failed?.(error)) this.layers.toast(failureText(error));
      return false;
    }
  };

  release(): void {
    this.scope.release();
  }
}

/** `runAction` for the view, until it leaves. */
export function useRunAction(): RunAction {
  const layers = useLayers();
  const runner = useController(() => new ActionRunner(layers));
  useRouteListener({ popped: () => runner.release() });
  return runner.run;
}

/**
 * What the person is told of a failure; nothing when they have given up themselves. The browser and the
 * platform speak English, to whoever looks for the fault.
 */
export function failureText(error: unknown): string {
  if (error instanceof GatewayError && error.kind === 'cancelled') return '';
  if (error instanceof DOMException && error.name === 'AbortError') return '';
  if (!(error instanceof Error)) return texts.actionFailed;
  const forPeople = error instanceof GatewayError || /\p{Script=Han}/u.test(error.message);
  return (forPeople && error.message) || texts.actionFailed;
}
