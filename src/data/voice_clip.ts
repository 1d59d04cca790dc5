import { decodeJsonMap, requiredInt, requiredText } from '#core/json.ts';
import { voiceClipWire as wire } from './wire.ts';

/** A short voice recording in which someone introduces themselves. */
export interface VoiceClip {
  readonly url: string;
  readonly seconds: number;
}

export function readVoiceClip(value: unknown): VoiceClip {
  const map = decodeJsonMap(value);
  return { url: requiredText(map, wire.url), seconds: requiredInt(map, wire.seconds) };
}
