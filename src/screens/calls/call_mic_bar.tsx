import type { VoiceEngineSession } from '#realtime/calls/voice_engine_session.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import './call_mic_bar.css';
import { texts } from './texts.ts';

interface CallMicBarProps {
  session: Pick<VoiceEngineSession, 'muted' | 'setMuted'>;
  onCompose: () => void;
  onGift: () => void;
}

/** The microphone switch of a call, with buttons to write and to give. */
export function CallMicBar({ session, onCompose, onGift }: CallMicBarProps) {
  const muted = session.muted.value;
  const run = useRunAction();
  const turn = () => void run(() => session.setMuted(!muted), undefined, { overlay: false });
  return (
    <div class="call-mic-bar">
      <IconButton
        icon={muted ? 'microphoneOff' : 'microphone'}
        label={muted ? texts.unmute : texts.mute}
        size={30}
        onPress={turn}
      />
      <Switcher show={muted} how="fromLeft" ms={250}>
        {muted && (
          <Pressable class="say" onPress={onCompose}>
            {texts.say}
          </Pressable>
        )}
      </Switcher>
      <i />
      <IconButton icon="gift" label={texts.gift} size={30} onPress={onGift} />
    </div>
  );
}
