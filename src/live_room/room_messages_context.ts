import { type ComponentChildren, createContext } from 'preact';

/**
 * The person's private conversations, or the one with a peer by their chat id, for a sheet of the room. Their
 * views stand below rooms and are handed in.
 */
export type RenderMessages = (peerId?: string | null) => ComponentChildren;

export const RoomMessagesContext = createContext<RenderMessages>(() => null);
