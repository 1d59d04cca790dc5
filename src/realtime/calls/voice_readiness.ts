import type { CurrentUserProfile } from '#data/people/current_user_profile.ts';
import type { VoiceEngine } from '#platform/platform.ts';
import { texts } from './texts.ts';

type VoiceReadiness = 'inCall' | 'noAppId' | 'notGrantedMicphone' | 'noMicrophone';

/** Why a call cannot begin yet. Reports use the error's name. */
export class VoiceEntryError extends Error {
  override readonly name: VoiceReadiness;

  constructor(name: VoiceReadiness) {
    super(texts[name]);
    this.name = name;
  }
}

/** The service's settings for the signed-in person, once loaded. */
export interface VoiceSettings {
  ready(signal?: AbortSignal): Promise<Pick<CurrentUserProfile, 'callAppId'>>;
}

const TIMEOUT_MS = 3000;

/** Resolves when a call may begin: the microphone works, and the settings have the voice engine's id. */
export async function ensureVoiceReady(
  engine: Pick<VoiceEngine, 'requestMicrophone'>,
  settings: VoiceSettings,
  timeoutMs = TIMEOUT_MS,
): Promise<void> {
  const microphone = await engine.requestMicrophone();
  if (microphone === 'forbidden') throw new VoiceEntryError('notGrantedMicphone');
  if (microphone === 'unusable') throw new VoiceEntryError('noMicrophone');
  const profile = await settings.ready(AbortSignal.timeout(timeoutMs)).catch(() => null);
  if (!profile?.callAppId) throw new VoiceEntryError('noAppId');
}
