import { RouteName } from '#data/route_name.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useInFront } from '#ui_kit/layers/use_layers.ts';
import { CallRequestController } from '../call_offer/call_request_controller.ts';
import { HostCallOffer } from '../call_offer/host_call_offer.ts';
import { texts } from './texts.ts';

/**
 * Handles the person's call request. Used once for the whole room: the host may accept while any page is open.
 */
export function useHostCall(): void {
  const { issued, answered, failed, shortfall } = useHolder(CallRequestController);
  const hostCalls = useHolder(HostCallOffer);
  const topUp = useTopUp();
  const navigation = useNavigation();
  const inFront = useInFront();
  useEvents(issued, () => hostCalls.publishNoticeText(texts.asked));
  useEvents(answered, ({ entry, run }) => {
    const notice = hostCalls.publishNoticeText(texts.answered);
    const call = navigation.push(RouteName.call, { callId: entry.id, entry, runKey: run.key });
    // Outdated after the call, and perhaps never shown: the person can hide everything over the picture.
    void call.then(() => hostCalls.noticeRead(notice));
  });
  useEvents(shortfall, (coins) => inFront() && topUp.open(coins));
  useEvents(failed, (error) => hostCalls.publishNoticeText(failureText(error)));
}
