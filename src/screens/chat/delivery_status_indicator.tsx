import { useMemo } from 'preact/hooks';
import { ChatMessageStatus } from '#data/chat/chat_message.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import './delivery_status_indicator.css';
import { texts } from './texts.ts';

interface DeliveryStatusIndicatorProps {
  status: ChatMessageStatus;
  /** Server time of the last attempt to send the message. */
  statusTime: Date | null;
  onRetry: () => void;
}

/** Shows that an own message is being sent or has failed. A failed one can be sent again. */
export function DeliveryStatusIndicator({ status, statusTime, onRetry }: DeliveryStatusIndicatorProps) {
  if (status === ChatMessageStatus.failed) return <ResendMarker onResend={onRetry} />;
  if (status === ChatMessageStatus.sending)
    return <SendingMarker key={statusTime?.getTime()} since={statusTime} />;
  return null;
}

function ResendMarker({ onResend }: { onResend: () => void }) {
  return (
    <Pressable class="resend-marker" label={texts.resend} onPress={onResend}>
      <div>
        <Icon name="refresh" size={12} style={{ strokeWidth: 3 }} />
      </div>
    </Pressable>
  );
}

/** Most messages arrive within this time, so the spinner waits for it. */
const SILENT_MS = 1000;

function SendingMarker({ since }: { since: Date | null }) {
  const clock = useHolder(NtpTimeService);
  const wait = useMemo(() => {
    const elapsed = since ? clock.currentServerTime() - since.getTime() : 0;
    return Math.min(SILENT_MS, SILENT_MS - elapsed);
  }, []);
  return (
    <div class="sending-marker" style={{ animationDelay: `${wait}ms` }}>
      <Spinner size={12} stroke={1.5} color={colors.greyText} />
    </div>
  );
}
