import { PriceChangedError } from '#account/coins/price_changed.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import { type CallEntryRecord, requestCallEntry } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { ensureVoiceReady, VoiceEntryError } from '#realtime/calls/voice_readiness.ts';
import { logOperationResult } from '#telemetry/reports.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { recordTexts } from '#telemetry/wire.ts';
import { ConfirmDialogView } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useNavigation } from '../navigation/navigation.ts';
import { texts } from '../texts.ts';

interface CallActions {
  /** Gets the call's telemetry, and the other person's entry with the present price. */
  begin: (run: TrackRun<'call'>, entry: CallEntryRecord) => void;
  /** Shows a higher price than the one that the person has agreed to. Nobody is called then. */
  onNewPrice: (entry: CallEntryRecord) => void;
}

/**
 * Returns a function that starts a call. First it tries the microphone, so that the other person does not pick up in
 * vain, and asks for the present price.
 */
export function useAskForCall() {
  const gateway = useHolder(Gateway);
  const { voiceEngine } = useHolder(Platform);
  const calls = useHolder(CallService);
  const telemetry = useHolder(Telemetry);
  const settings = useHolder(CurrentUserStore);
  const layers = useLayers();
  const navigation = useNavigation();
  const runAction = useRunAction();
  const refuseDuringCall = async () => {
    if (await calls.isInCall()) throw new VoiceEntryError('inCall');
  };
  return ({ id, price }: Pick<CallEntryRecord, 'id' | 'price'>, { begin, onNewPrice }: CallActions) => {
    let run: TrackRun<'call'> | undefined; // stays undefined for the second tap of a double tap
    const failed = (error: unknown) => {
      if (run) logOperationResult(run, error);
      if (!(error instanceof VoiceEntryError && error.name === 'notGrantedMicphone')) return false;
      void layers.dialog(
        (dialog) => (
          <ConfirmDialogView
            message={texts.microphoneNeeded}
            neutralButton={{ label: texts.understood, onTap: () => dialog.close() }}
          />
        ),
        { label: texts.microphoneNeeded },
      );
      return true;
    };
    const begun = runAction(
      async () => {
        run = telemetry.openTrackRun('call', {
          fields: { calleeId: id, scene: recordTexts.callScene, price },
        });
        run.reportStep('open');
        await refuseDuringCall();
        await ensureVoiceReady(voiceEngine, settings); // the person may think for long about the microphone
        const entry = await requestCallEntry(gateway, id);
        await refuseDuringCall(); // one may have begun meanwhile, in another window
        if (entry.price <= price) return entry; // free when the other person is calling them already
        onNewPrice(entry);
        throw new PriceChangedError(entry.price);
      },
      (entry) => {
        navigation.prepare(RouteName.call); // the other person may pick up at once
        begin(run!, entry);
      },
      { failed },
    );
    void begun.then((asking) => {
      if (!asking && run) logOperationResult(run); // also when the person has left the view meanwhile
    });
  };
}
