import { isUndone } from '#net/gateway.ts';
import { texts } from './texts.ts';
import type { TimedRequestState } from './timed_request.ts';

/** The other person did not take the call, or was perhaps never asked. Nothing is left to do. */
class CallNotTakenError extends Error {
  override readonly name: string;

  constructor(
    kind: 'timedOut' | 'declined' | 'unavailable' | 'replaced' | 'noReply',
    reason?: string | null,
  ) {
    super(reason || texts[kind]);
    this.name = `CallNotTakenError ${kind}`;
  }
}

/** The reason why a request did not lead to a call, with a message for the person; null while it still may. */
export function callFailureOf(state: TimedRequestState): unknown {
  // A request that may have arrived was taken back: the person need not check what became of it.
  if (state.kind === 'failed') return isUndone(state.error) ? state.error : new CallNotTakenError('noReply');
  if (state.kind === 'declined') return new CallNotTakenError(state.kind, state.reason);
  if (state.kind === 'opening' || state.kind === 'waiting' || state.kind === 'answered') return null;
  return new CallNotTakenError(state.kind);
}
