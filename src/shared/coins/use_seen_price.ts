import { useRef } from 'preact/hooks';

/** After a refused payment the person can tap again later than this, with the new price in sight. */
const NOTICED_MS = 400;

/**
 * Returns a function for a press that pays: it gives the price that the person has seen. Just after a change that is the
 * earlier one, for which the press was meant.
 */
export function useSeenPrice(price: number): () => number {
  const last = useRef({ price, before: price, changedAt: Number.NEGATIVE_INFINITY });
  if (last.current.price !== price) {
    last.current = { price, before: last.current.price, changedAt: performance.now() };
  }
  return () => {
    const { before, changedAt } = last.current;
    return performance.now() - changedAt < NOTICED_MS ? before : price;
  };
}
