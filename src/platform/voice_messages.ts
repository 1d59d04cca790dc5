import {
  asTextOrNull,
  decodeJsonMap,
  readOrNull,
  requiredInt,
  requiredList,
  requiredMap,
} from '#core/json.ts';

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

/** Null for a frame that cannot be understood. */
export function readVoiceMessage(frame: unknown): FromVoiceServer | null {
  const message = decodeJsonMap(frame);
  return readOrNull((): FromVoiceServer => {
    if (message.joined != null) return { joined: requiredList(message, 'joined').map(readVoiceUser) };
    if (message.userJoined != null) return { userJoined: readVoiceUser(message.userJoined) };
    if (message.userLeft != null) return { userLeft: requiredInt(message, 'userLeft') };
    // What is in a signal is for the browser, which refuses what it does not know.
    return { from: requiredInt(message, 'from'), signal: requiredMap(message, 'signal') as VoiceSignal };
  });
}

function readVoiceUser(value: unknown): VoiceUser {
  const user = decodeJsonMap(value);
  return { id: requiredInt(user, 'id'), media: asTextOrNull(user.media) ?? undefined };
}
