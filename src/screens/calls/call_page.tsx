import { useComputed } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { Relations } from '#account/people/relations.ts';
import { fillText } from '#core/text_table.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { Gateway, GatewayError } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { VoiceEngineSession } from '#realtime/calls/voice_engine_session.ts';
import { PushedMessages } from '#realtime/pushed_messages.ts';
import { nameOf } from '#shared/people/name_of.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack, useLayer, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { CallBackdrop } from './call_backdrop.tsx';
import { CallFailurePage } from './call_failure_page.tsx';
import { CallRoomPage } from './call_room_page.tsx';
import { HangUpButton } from './hang_up_button.tsx';
import './calls.css';
import { texts } from './texts.ts';

interface CallPageProps {
  callId: number;
  entry?: CallEntryRecord;
  /** Key of the call's report, which starts where the call is requested. */
  runKey: string;
}

/** On a slow line the service learns later than the person that both have joined, and counts the minutes from then. */
const LATE_CHARGE_MS = 5000;

/** The page of an accepted call. While the call runs, only the page's own buttons end it. */
export function CallPage({ callId, entry, runKey }: CallPageProps) {
  const gateway = useHolder(Gateway);
  const pushes = useHolder(PushedMessages);
  const settings = useHolder(CurrentUserStore);
  const relations = useHolder(Relations);
  const telemetry = useHolder(Telemetry);
  const wallet = useHolder(WalletStore);
  const calls = useHolder(CallService);
  const { voiceEngine: engine } = useHolder(Platform);
  const [coinsLeft, setCoinsLeft] = useState<number | null>(null);
  const settle = async () => {
    await wallet.reloadAndNotify();
    setCoinsLeft(wallet.balance.peek()?.coins ?? null);
  };
  const session = useController(() => {
    const run = telemetry.openTrackRun('call', { key: runKey, fields: { calleeId: callId } });
    return new VoiceEngineSession(
      { gateway, pushes, calls, settings, relations, engine, telemetry },
      { callId, entry: entry ?? null, run, onPaid: () => void settle() },
    );
  });
  const over = session.failure.value !== null || session.end.value !== null;
  const players = useHolder(VideoPlayerRegistry);
  // Also mutes a room that the person opens during the call.
  useEffect(() => (over ? undefined : players.silence()), [players, over]);
  useEffect(() => (over ? undefined : calls.enterCall()), [calls, over]);
  const minute = useComputed(() => Math.floor((session.elapsedSeconds.value ?? -1) / 60)).value;
  useEffect(() => {
    wallet.markStale(); // the service charges each minute at its start
    const timer = setTimeout(() => wallet.markStale(), LATE_CHARGE_MS);
    return () => clearTimeout(timer);
  }, [wallet, minute]);
  const layer = useLayer();
  const leave = () => layer.close();
  useBack(() => {
    if (session.failure.peek() !== null || session.end.peek()) leave();
  });

  const peer = session.entry.value?.owner;
  usePageTitle(peer && fillText(texts.callWith, { name: nameOf(peer) }));
  const failure = session.failure.value;
  const info = session.channelInfo.value;
  if (failure !== null || (session.end.value && !info)) {
    const shownFailure = failure instanceof GatewayError ? failure : new Error(texts.notConnected);
    return <CallFailurePage calleeId={callId} failure={shownFailure} onLeave={leave} />;
  }
  return (
    <Switcher show={info !== null} ms={250} fills>
      {info ? (
        <CallRoomPage session={session} info={info} coinsLeft={coinsLeft} onClose={leave} />
      ) : (
        <div class="call-cover">
          <CallBackdrop peer={peer} waiting />
          <HangUpButton label={texts.hangUp} onPress={leave} />
        </div>
      )}
    </Switcher>
  );
}
