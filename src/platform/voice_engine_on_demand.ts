import type { VoiceChannelEvents, VoiceChannelPlace, VoiceEngine } from './platform.ts';

/** A voice engine whose code is loaded with the first call. */
export class VoiceEngineOnDemand implements VoiceEngine {
  constructor(private readonly load: () => Promise<Pick<VoiceEngine, 'joinChannel'>>) {}

  async requestMicrophone(): Promise<boolean> {
    const { state } = await navigator.permissions.query({ name: 'microphone' });
    const allowed = state === 'prompt' ? await askForMicrophone() : state === 'granted';
    if (allowed) this.load().catch(() => {}); // loads while the other person is being called; joining tries again
    return allowed;
  }

  async joinChannel(place: VoiceChannelPlace, events: VoiceChannelEvents, signal: AbortSignal) {
    return (await this.load()).joinChannel(place, events, signal);
  }
}

async function askForMicrophone(): Promise<boolean> {
  try {
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of microphone.getTracks()) track.stop();
    return true;
  } catch {
    return false;
  }
}
