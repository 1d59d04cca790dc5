import type { ComponentChildren } from 'preact';
import { HolderScope } from '#core/holder_scope.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { LinkOpener, useOpenLink } from '#ui_kit/open_link.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { HolderProvider, useHolderScope } from '#ui_kit/use_holder.tsx';
import { useOpenRoomLink } from './use_open_room_link.tsx';

/** Links in the views below open over the room, as its own do, instead of leading away from it. */
export function RoomLinks({ children }: { children: ComponentChildren }) {
  const around = useHolderScope();
  const openOutside = useOpenLink();
  const openInRoom = useOpenRoomLink();
  const open = (link: string) => {
    if (!tryParseUri(link)) return openOutside(link); // which says what is wrong with it
    openInRoom(link);
    return true;
  };
  const holders = useController(() => new HolderScope(around).lend(LinkOpener, { open }));
  return <HolderProvider scope={holders}>{children}</HolderProvider>;
}
