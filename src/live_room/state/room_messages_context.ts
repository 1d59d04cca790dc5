import { type ComponentChildren, createContext } from 'preact';
import type { ChatId } from '#data/ids.ts';

/**
 * Renders the person's private conversations, or the one with `peerId`, in a sheet of the room. The chat's
 * views are in a folder that this one cannot import, so they are handed in.
 */
export type RenderMessages = (peerId?: ChatId | null) => ComponentChildren;

export const RoomMessagesContext = createContext<RenderMessages>(() => null);
