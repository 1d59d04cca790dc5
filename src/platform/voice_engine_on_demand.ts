import type { MicrophoneState, VoiceChannelEvents, VoiceChannelPlace, VoiceEngine } from './platform.ts';

/** A voice engine whose code is loaded with the first call. */
export class VoiceEngineOnDemand implements VoiceEngine {
  constructor(private readonly load: () => Promise<Pick<VoiceEngine, 'joinChannel'>>) {}

  async requestMicrophone(): Promise<MicrophoneState> {
    const state = await tryMicrophone();
    if (state === 'ready') this.load().catch(() => {}); // loads while the other person is being called; joining tries again
    return state;
  }

  async joinChannel(place: VoiceChannelPlace, events: VoiceChannelEvents, signal: AbortSignal) {
    return (await this.load()).joinChannel(place, events, signal);
  }
}

/** Opens it even if the permission is known: the microphone itself may be missing. */
async function tryMicrophone(): Promise<MicrophoneState> {
  try {
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of microphone.getTracks()) track.stop();
    return 'ready';
  } catch (error) {
    return error instanceof DOMException && error.name === 'NotAllowedError' ? 'forbidden' : 'unusable';
  }
}
