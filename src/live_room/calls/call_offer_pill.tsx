/*
 * Finds the room's host in the shared list of call entries and shows a pill with the price, or
 * with the countdown while a request runs. A tap opens the request panel for that entry in a
 * dialog. The list is refreshed on mount if it has not been loaded yet.
 */
import { useEffect } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { Icon } from '#ui_kit/icon.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { Text } from '#ui_kit/text.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomStateHolder } from '../room_state_holder.ts';
import { useOpenRoomLink } from '../use_open_room_link.tsx';
import { CallRequestController } from './call_request_controller.ts';
import { CallRequestPanel } from './call_request_panel.tsx';
import { texts } from './texts.ts';

/** Where the host of a room takes calls: what a minute costs or, once they are asked, how long they have. */
export function CallOfferPill() {
  const { host } = useHolder(RoomStateHolder);
  const { entries } = useHolder(CallService);
  const controller = useHolder(CallRequestController);
  const layers = useLayers();
  const openLink = useOpenRoomLink();
  const { items, loaded } = entries.state.value;
  // The empty dependency list limits this to one refresh for each mount; a list that another part
  // of the app has already loaded is used as it is.
  useEffect(() => {
    if (!loaded) void entries.refresh();
  }, []);

  // Until the list is loaded, or if the host is not in it, no pill is drawn.
  const entry = items.find(({ owner }) => owner.id === host.value.id);
  if (!entry) return null;
  // Reading the signal here redraws the pill on every tick. It is null while a request has started
  // but the host is not yet asked, and the waiting text then has an empty place for the seconds.
  const seconds = controller.secondsLeft.value;
  const open = () =>
    void layers.dialog((dialog) => (
      <CallRequestPanel entry={entry} onOpenLink={openLink} onClose={() => dialog.close()} />
    ));
  return (
    <Pressable class="room-pill call-offer" onPress={open}>
      <Icon name="phone" size={12} filled />
      <Text size={12} weight={600}>
        {controller.busy.value
          ? fillText(texts.waiting, { seconds: seconds ?? '' })
          : fillText(texts.offer, { price: entry.price })}
      </Text>
    </Pressable>
  );
}
