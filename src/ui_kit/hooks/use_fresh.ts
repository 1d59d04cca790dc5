import { computed, effect } from '@preact/signals-core';
import { createContext } from 'preact';
import { useContext, useMemo } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { useInSight } from '../frame/in_sight.tsx';
import { useController } from './use_controller.ts';

/** A `PagedList`, a `SessionRecord`, or a store that hands the call on to them. */
interface Fresh {
  refreshIfStale?(): unknown;
}

/** How often the network has returned. */
export const NetworkReturns = createContext<ReadonlySignal<number>>(new ValueHolder(0));

/** The number of the person's present look at the view, or 0. Another one begins when the network returns. */
export function useLooks(): ReadonlySignal<number> {
  const inSight = useInSight();
  const returns = useContext(NetworkReturns);
  return useMemo(() => computed(() => (inSight.value ? 1 + returns.value : 0)), [inSight, returns]);
}

/**
 * Keeps the data of a view up to date: outdated data is loaded again when the view comes into sight, and when it
 * becomes outdated while in sight. A failure is silent; the next try comes with the next look.
 */
export function useFresh(data: Fresh): void {
  const looks = useLooks();
  useController(() => {
    let stop = () => {};
    return {
      start() {
        stop = keepFresh(data, looks);
      },
      release: () => stop(),
    };
  }, [data, looks]);
}

/**
 * Does the same outside of a view, from now on. Later looks begin after a frame, so that the view shows first. Returns
 * the function that ends it.
 */
export function keepFresh(data: Fresh, looks: ReadonlySignal<number>): () => void {
  let first = true;
  return effect(() => {
    const now = first;
    first = false;
    if (!looks.value) return;
    let stop = () => {};
    const look = () => {
      stop = effect(() => void data.refreshIfStale?.());
    };
    const cancel = now ? look() : afterFrame(look);
    return () => {
      cancel?.();
      stop();
    };
  });
}
