import type { CurrentUserProfile } from '#data/current_user_profile.ts';
import type { VoiceEngine } from '#platform/platform.ts';
import { texts } from './texts.ts';

type VoiceReadiness = 'noAppId' | 'notGrantedMicphone';

/** A call cannot begin yet. Reports tell why by the error's name. */
export class VoiceEntryError extends Error {
  override readonly name: VoiceReadiness;

  constructor(name: VoiceReadiness) {
    super(texts[name]);
    this.name = name;
  }
}

/** What the service has set up for the signed-in person, as soon as it is here. */
export interface VoiceSettings {
  ready(signal?: AbortSignal): Promise<Pick<CurrentUserProfile, 'callAppId'>>;
}

const TIMEOUT_MS = 3000;

/** Done when a call may begin: the person can be heard, and the service knows this application. */
export async function ensureVoiceReady(
  engine: Pick<VoiceEngine, 'requestMicrophone'>,
  settings: VoiceSettings,
  timeoutMs = TIMEOUT_MS,
): Promise<void> {
  if (!(await engine.requestMicrophone())) throw new VoiceEntryError('notGrantedMicphone');
  const profile = await settings.ready(AbortSignal.timeout(timeoutMs)).catch(() => null);
  if (!profile?.callAppId) throw new VoiceEntryError('noAppId');
}
