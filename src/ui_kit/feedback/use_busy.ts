import { useEffect, useRef, useState } from 'preact/hooks';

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
