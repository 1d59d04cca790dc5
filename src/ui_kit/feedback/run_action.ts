import { ErrorForPeople } from '#core/error_for_people.ts';
import { Scope } from '#core/scope.ts';
import { useController } from '../hooks/use_controller.ts';
import type { LayerStack } from '../layers/layer_stack.ts';
import type { Toast } from '../layers/toast_layer.ts';
import { useInFront, useLayers, useRouteListener } from '../layers/use_layers.ts';
import { texts } from '../texts.ts';

interface ActionOptions {
  /** False for a view that shows its own progress: touches are not blocked then. */
  readonly overlay?: boolean;
  /** Actions with different keys run side by side, such as those of a list's rows. */
  readonly key?: unknown;
  /** `done` opens something: it only runs while the view is in front. See `useInFront`. */
  readonly opens?: boolean;
  /** Called with a failure first. Return true to suppress the toast. */
  readonly failed?: (error: unknown) => boolean;
}

/**
 * Runs a user action: blocks touches, ignores double taps, shows a failure as a toast. Unless the action failed or
 * the person has left the view, `done` gets the result and the promise resolves to true. The action's signal is aborted
 * when the person leaves: whoever gave up must not be signed in later, for example.
 *
 *     onPress={() => runAction(() => account.rename(name), () => layer.close())}
 */
export type RunAction = <T>(
  action: (here: AbortSignal) => Promise<T> | T,
  done?: (result: T) => void,
  options?: ActionOptions,
) => Promise<boolean>;

/** Two taps within this time count as a double tap. */
export const DOUBLE_TAP_MS = 300;

/** The actions of a view. See `RunAction`. */
export class ActionRunner {
  private readonly scope = new Scope();
  /** The start times of the latest actions, by key. Infinity while an action runs. */
  private readonly begun = new Map<unknown, number>();
  private failureToast: Toast | undefined;

  constructor(
    private readonly layers: Pick<LayerStack, 'toast' | 'toasts'>,
    private readonly inFront = () => true,
  ) {}

  readonly run: RunAction = async (action, done, { overlay = true, key, opens, failed } = {}) => {
    const start = performance.now();
    for (const [one, time] of this.begun) if (start - time >= DOUBLE_TAP_MS) this.begun.delete(one);
    if (this.begun.has(key)) return false;
    this.begun.set(key, Number.POSITIVE_INFINITY);
    if (this.failureToast) this.layers.toasts.dismiss(this.failureToast); // the person has acted on it
    // A dialog may close itself before it runs its action. That does not count as leaving.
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
      const result = await action(leftBefore ? new AbortController().signal : this.scope.signal);
      settle(); // `done` may open a dialog, which needs touches
      if (left() || (opens && !this.inFront())) return false;
      done?.(result);
      return true;
    } catch (error) {
      settle();
      if (!left() && !failed?.(error)) this.showFailure(failureText(error));
      return false;
    }
  };

  release(): void {
    this.scope.release();
  }

  private showFailure(text: string): void {
    this.layers.toast(text);
    if (text) this.failureToast = this.layers.toasts.current.peek();
  }
}

/** Returns the view's `runAction`. */
export function useRunAction(): RunAction {
  const layers = useLayers();
  const inFront = useInFront();
  const runner = useController(() => new ActionRunner(layers, inFront));
  useRouteListener({ popped: () => runner.release() });
  return runner.run;
}

/**
 * The message of a failure for the person. Empty for a cancelled action. The English messages of the browser and the
 * platform are replaced by a general one.
 */
export function failureText(error: unknown): string {
  if (error instanceof ErrorForPeople && error.cancelled) return '';
  if (error instanceof DOMException && error.name === 'AbortError') return '';
  if (!(error instanceof Error)) return texts.actionFailed;
  const forPeople = error instanceof ErrorForPeople || /\p{Script=Han}/u.test(error.message);
  return (forPeople && error.message) || texts.actionFailed;
}
