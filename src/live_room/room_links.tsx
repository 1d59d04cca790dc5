import type { ComponentChildren } from 'preact';
import { HolderScope } from '#core/holder_scope.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { LinkOpener, useOpenLink } from '#ui_kit/open_link.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { HolderProvider, useHolderScope } from '#ui_kit/use_holder.tsx';
import { useOpenRoomLink } from './use_open_room_link.tsx';

/** Makes links in the views below open over the room instead of leaving it. */
export function RoomLinks({ children }: { children: ComponentChildren }) {
  const around = useHolderScope();
  const openOutside = useOpenLink();
  const openInRoom = useOpenRoomLink();
  const open = (link: string) => {
    if (!tryParseUri(link)) return openOutside(link); // shows an error for an invalid link
    openInRoom(link);
    return true;
  };
  const holders = useController(() => new HolderScope(around).lend(LinkOpener, { open }));
  return <HolderProvider scope={holders}>{children}</HolderProvider>;
}
