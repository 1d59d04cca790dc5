import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { type CallEntryRecord, coinsForCall } from '#realtime/calls/call_entry.ts';
import { callFailureOf } from '#realtime/calls/call_failure.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { logOperationResult } from '#telemetry/reports.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useOverlay } from '#ui_kit/layers/use_overlay.ts';
import { CallFailurePage } from './call_failure_page.tsx';
import './calls.css';
import { HangUpButton } from './hang_up_button.tsx';
import './pending_request_overlay.css';
import { texts } from './texts.ts';

interface PendingRequestOverlayProps {
  entry: CallEntryRecord;
  withVideo: boolean;
  run: TrackRun<'call'>;
  onAnswered: () => void;
  onClose: () => void;
  /** Opens the page to buy coins, with the amount that a call needs. */
  onTopUp: (coins: number) => void;
  onPickCallee: (entry: CallEntryRecord) => void;
}

/** Time to cancel a mistaken tap before the other person is notified. */
const DELAY_MS = 1000;
const LATE_AFTER_MS = 8000;

/** Covers the page while the other person has yet to answer the call. */
export function PendingRequestOverlay({ entry, withVideo, run, ...actions }: PendingRequestOverlayProps) {
  const calls = useHolder(CallService);
  const request = useController(() =>
    calls.runTimedRequest({ entryId: entry.id, withVideo, delayMs: DELAY_MS }),
  );
  const state = request.state.value;
  const failure = useMemo(() => callFailureOf(state), [state]);
  useEffect(() => {
    if (failure !== null) logOperationResult(run, failure);
  }, [failure]);
  useLayoutEffect(() => {
    // Not after the next rendering: a tap on "cancel" meanwhile would leave the other person alone in the call.
    const stop = request.state.subscribe(({ kind }) => {
      if (kind === 'answered') actions.onAnswered();
    });
    return () => {
      stop();
      if (request.state.peek().kind !== 'answered') logOperationResult(run); // an answered call continues the run
    };
  }, [request, run]);
  const { owner } = entry;
  const masked = owner.masked === true;
  const overlay = useRef<HTMLDivElement>(null);
  useOverlay(overlay, actions.onClose);

  if (failure !== null) {
    return (
      <div ref={overlay} class="call-pending">
        <CallFailurePage
          calleeId={entry.id}
          failure={failure}
          onLeave={actions.onClose}
          onTopUp={() => actions.onTopUp(coinsForCall(entry))}
          onPickCallee={actions.onPickCallee}
        />
      </div>
    );
  }
  return (
    <div ref={overlay} class="call-pending">
      <div class="callee">
        <div class="ring">
          <UserAvatarView profile={owner} masked={masked} size={108} framed />
        </div>
        <div class="name">
          <UserNameLine profile={owner} masked={masked} size="heading" color={colors.nameText} />
          <UserBadgeRow profile={owner} masked={masked} kinds={['gender']} />
        </div>
        <div class="note">{texts.waitingNote}</div>
      </div>
      <div class="status" role="status">
        <StatusText asked={state.kind === 'waiting'} />
      </div>
      <HangUpButton label={texts.cancel} onPress={actions.onClose} />
    </div>
  );
}

function StatusText({ asked }: { asked: boolean }) {
  const [late, setLate] = useState(false);
  useEffect(() => {
    if (!asked) return;
    const timer = setTimeout(() => setLate(true), LATE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [asked]);
  if (!asked) return <>{texts.contacting}</>;
  return <>{late ? texts.stillWaiting : texts.asked}</>;
}
