import {
  asTextOrNull,
  decodeJsonMap,
  readOrNull,
  requiredInt,
  requiredList,
  requiredMap,
} from '#core/json.ts';

/** Messages between a page and the voice server of its channel, as JSON, one message per frame. */

export interface VoiceUser {
  readonly id: number;
  /** For a user whose audio the server itself provides: the address of that audio or video. */
  readonly media?: string;
}

export type VoiceSignal =
  { readonly description: RTCSessionDescriptionInit } | { readonly candidate: RTCIceCandidateInit | null };

/** The first message is `join`. */
export type ToVoiceServer =
  | { readonly join: { readonly appId: string; readonly channelId: string; readonly token: string } }
  | { readonly newToken: string }
  | { readonly to: number; readonly signal: VoiceSignal };

export type FromVoiceServer =
  /** Lists the users who are already there; the newcomer calls them. */
  | { readonly joined: readonly VoiceUser[] }
  | { readonly userJoined: VoiceUser }
  | { readonly userLeft: number }
  /** Asks for a new token before the server ends the connection. */
  | { readonly tokenExpiring: true }
  | { readonly from: number; readonly signal: VoiceSignal };

/** Null for a frame that cannot be read. */
export function readVoiceMessage(frame: unknown): FromVoiceServer | null {
  const message = decodeJsonMap(frame);
  return readOrNull((): FromVoiceServer => {
    if (message.joined != null) return { joined: requiredList(message, 'joined').map(readVoiceUser) };
    if (message.userJoined != null) return { userJoined: readVoiceUser(message.userJoined) };
    if (message.userLeft != null) return { userLeft: requiredInt(message, 'userLeft') };
    if (message.tokenExpiring === true) return { tokenExpiring: true };
    // The browser checks the content of a signal and refuses what it does not know.
    return { from: requiredInt(message, 'from'), signal: requiredMap(message, 'signal') as VoiceSignal };
  });
}

function readVoiceUser(value: unknown): VoiceUser {
  const user = decodeJsonMap(value);
  return { id: requiredInt(user, 'id'), media: asTextOrNull(user.media) ?? undefined };
}
