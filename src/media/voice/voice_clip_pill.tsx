import { useRef } from 'preact/hooks';
import { sameValue } from '#core/same_value.ts';
import { fillText, textTable } from '#core/text_table.ts';
import type { VoiceClip } from '#data/voice_clip.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import './voice_clip_pill.css';
import { VoiceClips } from './voice_clips.ts';

const texts = textTable({ play: '听录音，{seconds}秒', seconds: '″', failed: '录音播放不了' });

/** A button that plays or stops a voice clip. */
export function VoiceClipPill(props: { clip: VoiceClip }) {
  const latest = useRef(props.clip);
  // A list that was loaded again has new objects; the recording that plays is still the same.
  if (!sameValue(latest.current, props.clip)) latest.current = props.clip;
  const clip = latest.current;
  const { seconds } = clip;
  const clips = useHolder(VoiceClips);
  const layers = useLayers();
  const playing = clips.playing.value === clip;
  const turn = () => {
    if (playing) clips.stop();
    else clips.startVoiceClip(clip).catch(() => layers.toast(texts.failed));
  };
  return (
    <Pressable class="voice-clip" label={fillText(texts.play, { seconds })} pressed={playing} onPress={turn}>
      <i />
      <i />
      <i />
      {seconds}
      {texts.seconds}
    </Pressable>
  );
}
