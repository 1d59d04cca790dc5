import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { NOTICED_MS } from '../layers/use_unasked.ts';

/** Returns whether an action is running, and the function that runs one. */
export function useBusy(): [busy: boolean, run: (action: () => Promise<unknown>) => Promise<void>] {
  const [busy, setBusy] = useState(false);
  const here = useRef(true);
  useEffect(
    () => () => {
      here.current = false;
    },
    [],
  );
  const run = async (action: () => Promise<unknown>) => {
    setBusy(true);
    try {
      await action();
    } finally {
      if (here.current) setBusy(false);
    }
  };
  return [busy, run];
}

/**
 * For a button whose next press does something else or again, such as 'unfollow' after 'follow'. Returns whether it can
 * be pressed. On a slow line people tap again while they wait: such taps do nothing until the answer has been in sight
 * for a moment.
 */
export function useAnswered(waiting: boolean): boolean {
  const [noticed, setNoticed] = useState(!waiting);
  const begun = useRef(0);
  useLayoutEffect(() => {
    if (waiting) {
      begun.current = performance.now();
      return setNoticed(false);
    }
    if (performance.now() - begun.current < NOTICED_MS) return setNoticed(true);
    const timer = setTimeout(() => setNoticed(true), NOTICED_MS);
    return () => clearTimeout(timer);
  }, [waiting]);
  return noticed && !waiting;
}
