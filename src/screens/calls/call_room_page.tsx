import { useEffect, useMemo, useRef } from 'preact/hooks';
import { formatSecondsAsClock } from '#core/time_formats.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { RoomCounterPill } from '#live_room/audience/room_counter_pill.tsx';
import { useRoomChatInput } from '#live_room/chat/room_chat_input.ts';
import { RoomChatInputBar } from '#live_room/chat/room_chat_input_bar.tsx';
import { RoomChatList } from '#live_room/chat/room_chat_list.tsx';
import { RoomGiftAnimation, RoomGiftEffects } from '#live_room/gifts/room_gift_effects.tsx';
import { useOpenGifts } from '#live_room/page/open_gifts.ts';
import { RoomHostHeader } from '#live_room/page/room_host_header.tsx';
import { RoomLayers } from '#live_room/page/room_layers.tsx';
import { RoomPanelModel } from '#live_room/page/room_panel_model.ts';
import { useRoomSheets } from '#live_room/page/use_room_sheets.tsx';
import { enterRoom } from '#live_room/state/enter_room.ts';
import { RoomMessagesContext } from '#live_room/state/room_messages_context.ts';
import { RoomMediaController } from '#live_room/video/room_media_controller.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import type { CallChannelInfo } from '#realtime/calls/call_channel.ts';
import type { VoiceEngineSession } from '#realtime/calls/voice_engine_session.ts';
import { NestedPageSheet } from '#screens/inbox/nested_page_sheet.tsx';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers, useNestedLayers } from '#ui_kit/layers/use_layers.ts';
import { CallBackdrop } from './call_backdrop.tsx';
import { CallMicBar } from './call_mic_bar.tsx';
import { CallSummaryPage } from './call_summary_page.tsx';
import './calls.css';
import './call_room_page.css';
import { texts } from './texts.ts';

interface CallRoomPageProps {
  session: VoiceEngineSession;
  info: CallChannelInfo;
  /** Null until the balance after the call has loaded. */
  coinsLeft: number | null;
  onClose: () => void;
}

/** A running call: video and sound of the other person, with messages and gifts. */
export function CallRoomPage({ session, info, coinsLeft, onClose }: CallRoomPageProps) {
  const { roomId, peer } = info;
  const around = useHolderScope();
  const media = useController(() => new RoomMediaController(new ValueHolder<VideoPlayer | null>(null)));
  const holders = useController(() => enterRoom(around, roomId, peer, media, { isCall: true }));
  const layers = useNestedLayers();
  const end = session.end.value;
  const over = end !== null;
  const price = session.entry.value?.price ?? 0; // also 0 if the other person pays
  useEffect(() => {
    if (over) layers.viewEnded();
  }, [over, layers]);
  return (
    <div class="call-room room-layers">
      <HolderProvider scope={holders}>
        <RoomMessagesContext.Provider value={(peerId) => <NestedPageSheet peerId={peerId} />}>
          <RoomLayers layers={layers}>
            {end ? (
              <CallSummaryPage
                callee={peer}
                result={end.result}
                connected={session.remoteMedia.value !== null}
                coinsUsedUp={coinsLeft !== null && coinsLeft < price}
                onClose={onClose}
              />
            ) : (
              <CallLayout session={session} peer={peer} />
            )}
          </RoomLayers>
          {!over && <RoomGiftAnimation />}
        </RoomMessagesContext.Provider>
      </HolderProvider>
    </div>
  );
}

function CallLayout({ session, peer }: Pick<CallRoomPageProps, 'session'> & { peer: UserProfile }) {
  const layers = useLayers();
  const { speaking, speak, closeInput } = useRoomChatInput();
  const sheets = useRoomSheets();
  const openGifts = useOpenGifts();
  const giftPanel = useHolder(RoomPanelModel).giftPanel.value;
  const looks = ['call-layout', speaking && 'speaking', giftPanel > 0 && 'choosing'];
  const hangUp = async () => {
    if (await confirm(layers, { message: texts.hangUpQuestion, accept: texts.hangUp })) {
      await session.endCall('hangup');
    }
  };
  return (
    <div class={looks.filter(Boolean).join(' ')}>
      <RemoteView session={session} peer={peer} />
      <div class="shade" />
      <CallTimerBadge session={session} />
      <MicrophoneNote session={session} />
      {/* Comes before the other controls, so that they lie above it and can still be tapped. */}
      {speaking && (
        <button type="button" class="input-backdrop" aria-label={texts.close} onClick={closeInput} />
      )}
      <header>
        <RoomHostHeader isCall />
        <IconButton icon="hangUp" label={texts.hangUp} size={20} color="#fff" onPress={() => void hangUp()} />
      </header>
      <div class="counters">
        <RoomCounterPill onTap={sheets.openRanking} />
      </div>
      <div class="chat">
        <RoomChatList onAnswer={speak} onGiftTap={openGifts} />
      </div>
      <div class="gifts" style={{ '--panel': `${giftPanel}px` }}>
        <RoomGiftEffects />
      </div>
      <footer>
        {speaking ? (
          <RoomChatInputBar target={speaking.to} onNoAnswer={() => speak(null)} onClose={closeInput} />
        ) : (
          <CallMicBar session={session} onCompose={() => speak(null)} onGift={() => openGifts()} />
        )}
      </footer>
    </div>
  );
}

function RemoteView({ session, peer }: Pick<CallRoomPageProps, 'session'> & { peer: UserProfile }) {
  const media = session.remoteMedia.value;
  const player = useRef<HTMLVideoElement>(null);
  const seen = useMemo(() => (media?.getVideoTracks().length ?? 0) > 0, [media]);
  useEffect(() => {
    const { current } = player;
    if (!current) return;
    current.srcObject = media;
    return () => {
      current.srcObject = null; // otherwise the page stays in memory
    };
  }, [media]);
  return (
    <CallBackdrop peer={peer} waiting={!media}>
      {/* biome-ignore lint/a11y/useMediaCaption: a live call has no captions */}
      <video ref={player} class={seen ? 'seen' : undefined} autoplay playsInline />
    </CallBackdrop>
  );
}

/** The other person hears nothing, and cannot tell them so. */
function MicrophoneNote({ session }: Pick<CallRoomPageProps, 'session'>) {
  return session.microphoneLost.value ? (
    <div class="microphone-note" role="alert">
      {texts.microphoneLost}
    </div>
  ) : null;
}

function CallTimerBadge({ session }: { session: VoiceEngineSession }) {
  const seconds = session.elapsedSeconds.value;
  if (seconds === null) return null;
  return (
    <div class="call-timer">
      <b>{formatSecondsAsClock(seconds)}</b>
      {texts.callTime}
    </div>
  );
}
