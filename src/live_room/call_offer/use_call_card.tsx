import { fillText } from '#core/text_table.ts';
import { wordForGender } from '#shared/people/word_for_gender.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { CallRequestController } from './call_request_controller.ts';
import { CallRequestPanel } from './call_request_panel.tsx';
import { HostCallOffer } from './host_call_offer.ts';
import { texts } from './texts.ts';

/** Opens the call card, or says that the host takes no calls now. */
export function useCallCard(): () => void {
  const { offer } = useHolder(HostCallOffer);
  const { busy } = useHolder(CallRequestController);
  const { host } = useHolder(RoomStateHolder);
  const layers = useLayers();
  return () => {
    if (!offer.peek() && !busy.peek()) {
      const person = wordForGender(host.peek().gender) || texts.they;
      layers.toast(fillText(texts.notOffered, { person }));
      return;
    }
    void layers.dialog((dialog) => <CallRequestPanel onClose={() => dialog.close()} />, {
      label: texts.title,
    });
  };
}
