declare const kind: unique symbol;

/**
 * A text that carries its kind, so that the type check refuses the id of one kind where another is expected. The
 * mark exists only in types. Plain texts fit every kind.
 */
type Id<Kind extends string> = string & { readonly [kind]?: Kind };

export type UserId = Id<'user'>;
export type RoomId = Id<'room'>;
/** A person's id in private chats, which differs from their `UserId`. */
export type ChatId = Id<'chat'>;
