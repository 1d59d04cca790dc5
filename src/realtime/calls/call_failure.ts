import { texts } from './texts.ts';
import type { TimedRequestState } from './timed_request.ts';

/** The other person did not take the call. Nothing went wrong. */
class CallNotTakenError extends Error {
  override readonly name: string;

  constructor(kind: 'timedOut' | 'declined' | 'unavailable' | 'replaced', reason?: string | null) {
    super(reason || texts[kind]);
    this.name = `CallNotTakenError ${kind}`;
  }
}

/** The reason why a request did not lead to a call, with a message for the person; null while it still may. */
export function callFailureOf(state: TimedRequestState): unknown {
  if (state.kind === 'failed') return state.error;
  if (state.kind === 'declined') return new CallNotTakenError(state.kind, state.reason);
  if (state.kind === 'opening' || state.kind === 'waiting' || state.kind === 'answered') return null;
  return new CallNotTakenError(state.kind);
}
