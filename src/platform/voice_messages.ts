/** What a page and the server of its voice channel say to each other, as JSON, one message a frame. */

export interface VoiceUser {
  readonly id: number;
  /** Of someone who speaks from the server itself: an address of what is to be heard, and perhaps seen, of them. */
  readonly media?: string;
}

export type VoiceSignal =
  { readonly description: RTCSessionDescriptionInit } | { readonly candidate: RTCIceCandidateInit | null };

/** The first message is `join`. */
export type ToVoiceServer =
  | { readonly join: { readonly appId: string; readonly channelId: string; readonly token: string } }
  | { readonly to: number; readonly signal: VoiceSignal };

export type FromVoiceServer =
  /** With those who are there already: it is the newcomer who calls them. */
  | { readonly joined: readonly VoiceUser[] }
  | { readonly userJoined: VoiceUser }
  | { readonly userLeft: number }
  | { readonly from: number; readonly signal: VoiceSignal };
