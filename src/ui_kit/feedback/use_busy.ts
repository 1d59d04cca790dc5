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
 * For a button that means something else after an answer, such as 'unfollow' after 'follow'. Returns whether it can be
 * pressed: the answer must have been in sight for a moment, because taps until then are meant for what was there before.
 */
export function useAnswered(waiting: boolean): boolean {
  const [noticed, setNoticed] = useState(!waiting);
  useLayoutEffect(() => {
    if (waiting) return setNoticed(false);
    const timer = setTimeout(() => setNoticed(true), NOTICED_MS);
    return () => clearTimeout(timer);
  }, [waiting]);
  return noticed && !waiting;
}
