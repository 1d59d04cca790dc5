/*
 * Renders the sheet from three shared holders: the request controller, the room state for the
 * host's avatar, and the host's current offer. A running request shows the wait with a cancel
 * button; otherwise an offer shows its price, the video option and the start button. Starting
 * passes through askForCall, which gets a callback that begins the request on the controller. The
 * sheet closes when the person decides, when the host answers, or when neither an offer nor a
 * request is left.
 */
import { useEffect, useState } from 'preact/hooks';
import type { CallOffer } from '#data/rooms/room_detail.ts';
import { CoinsBanner } from '#shared/coins/coins_banner.tsx';
import { useAskForCall } from '#shared/people/use_ask_for_call.tsx';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { Text } from '#ui_kit/text/text.tsx';
import './call_request_panel.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { CallRequestController } from './call_request_controller.ts';
import { HostCallOffer } from './host_call_offer.ts';
import { texts } from './texts.ts';

interface CallRequestPanelProps {
  onClose: () => void;
}

/** A sheet that requests a call with the host, or cancels the running request. */
export function CallRequestPanel({ onClose }: CallRequestPanelProps) {
  const { answered } = useHolder(CallRequestController);
  // The card can be opened again while a request runs, so an answer from the host has to close it
  // without a tap.
  useEvents(answered, onClose);
  return (
    <div class="call-offer-panel">
      <CallCard onClose={onClose} />
      <CoinsBanner />
    </div>
  );
}

function CallCard({ onClose }: CallRequestPanelProps) {
  const { busy } = useHolder(CallRequestController);
  const { host } = useHolder(RoomStateHolder);
  const offer = useHolder(HostCallOffer).offer.value;
  // An offer that ends during a request leaves the card open, because busy keeps this false and
  // the person can still cancel. When the request ends as well, nothing is left to show.
  const over = offer === null && !busy.value;
  // Closing waits for an effect, so the dialog does not change in the middle of a render.
  // Depending on the flag alone keeps a new onClose function on a later render from closing a
  // second time.
  useEffect(() => {
    if (over) onClose();
  }, [over]);
  return (
    <div class="call-card">
      <UserAvatarView profile={host.value} size={76} />
      <Text size="title" weight={600} color={colors.darkText}>
        {texts.title}
      </Text>
      <Text size="compact" color="#6d7072" align="center">
        {texts.subtitle}
      </Text>
      {busy.value ? <Waiting onClose={onClose} /> : offer && <Choice offer={offer} onClose={onClose} />}
    </div>
  );
}

function Choice({ offer, onClose }: CallRequestPanelProps & { offer: CallOffer }) {
  const controller = useHolder(CallRequestController);
  const hostCalls = useHolder(HostCallOffer);
  const askForCall = useAskForCall();
  // This choice lives only as long as Choice is mounted, so a card opened anew starts with video
  // on.
  const [withVideo, setWithVideo] = useState(true);
  const since = useSince(offer.price);
  // Nothing is requested until askForCall calls begin. The request then runs in the controller,
  // which is why the sheet can close at once. A new price goes into the shared offer: if 10
  // becomes 20, the card shows 20 and the next tap on start asks with 20.
  const start = () =>
    askForCall(
      { id: offer.calleeId, price: offer.price },
      {
        begin: (run, entry) => {
          controller.startCallRequest({ offer, entry, withVideo, run });
          onClose();
        },
        onNewPrice: ({ price }) => hostCalls.showPrice(price),
      },
    );
  // The radius is half the height, 45 / 2 = 22.5, which rounds the ends fully.
  const button = { width: 100, height: 45, radius: 22.5 };
  return (
    <>
      <div class="price">
        <b>{offer.price}</b>
        {texts.perMinute}
      </div>
      <Pressable class="option" pressed={withVideo} onPress={() => setWithVideo(!withVideo)}>
        <span>{withVideo && <Icon name="check" size={11} color="#fff" />}</span>
        {texts.withVideo}
      </Pressable>
      <div class="buttons">
        <PrimaryButton
          {...button}
          label={texts.notNow}
          color="#ececee"
          labelStyle={{ size: 'medium', color: colors.darkText }}
          onPress={onClose}
        />
        <PrimaryButton
          {...button}
          commits
          since={since}
          label={texts.start}
          labelStyle={{ size: 'medium' }}
          onPress={start}
        />
      </div>
    </>
  );
}

function Waiting({ onClose }: CallRequestPanelProps) {
  const controller = useHolder(CallRequestController);
  // Closing the sheet alone would leave the request running, since the controller owns it and not
  // this component.
  const cancel = () => {
    controller.cancelCallRequest();
    onClose();
  };
  return (
    <div class="waiting">
      {texts.asked}
      <Pressable onPress={cancel}>
        <span>
          <Icon name="hangUp" size={26} color="#fff" />
        </span>
        {texts.cancel}
      </Pressable>
    </div>
  );
}
