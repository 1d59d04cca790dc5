import type { VoiceChannelEvents, VoiceChannelPlace, VoiceEngine } from './platform.ts';

/** A voice engine whose code comes with the first call. */
export class VoiceEngineOnDemand implements VoiceEngine {
  constructor(private readonly open: () => Promise<VoiceEngine>) {}

  async requestMicrophone(): Promise<boolean> {
    return (await this.open()).requestMicrophone();
  }

  async joinChannel(place: VoiceChannelPlace, events: VoiceChannelEvents, signal: AbortSignal) {
    return (await this.open()).joinChannel(place, events, signal);
  }
}
