/*
 * Supplies the tap handler of the call button, which opens the request panel in a dialog or
 * explains in a toast why it cannot. Signals are peeked at when the tap comes, so the decision
 * rests on the state of that moment.
 */
import { fillText } from '#core/text_table.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { texts as callTexts } from '#realtime/calls/texts.ts';
import { wordForGender } from '#shared/people/word_for_gender.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { CallRequestController } from './call_request_controller.ts';
import { CallRequestPanel } from './call_request_panel.tsx';
import { HostCallOffer } from './host_call_offer.ts';
import { texts } from './texts.ts';

/** Opens the call card, or says why no call can be requested now. */
export function useCallCard(): () => void {
  const { offer } = useHolder(HostCallOffer);
  const { busy } = useHolder(CallRequestController);
  const { host } = useHolder(RoomStateHolder);
  const calls = useHolder(CallService);
  const layers = useLayers();
  return () => {
    // A running request skips these checks, so its cancel button stays within reach even after the
    // offer has ended. If the person is in a call and there is no offer either, the toast names
    // the call.
    if (!busy.peek() && (calls.inCall || !offer.peek())) {
      const person = wordForGender(host.peek().gender) || texts.they;
      layers.toast(calls.inCall ? callTexts.inCall : fillText(texts.notOffered, { person }));
      return;
    }
    void layers.dialog((dialog) => <CallRequestPanel onClose={() => dialog.close()} />, {
      label: texts.title,
    });
  };
}
