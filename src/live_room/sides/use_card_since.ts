import { useInSight } from '#ui_kit/frame/in_sight.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';

/**
 * Returns since when a card beside the chat can be seen in its place, for its button that gives or says something: the
 * cards turn by themselves, also below an open panel, and the card that asks to follow the host moves them.
 */
export function useCardSince(): number | undefined {
  const inSight = useInSight().value;
  const covered = !useLayer().clear.value;
  const moved = useHolder(RoomPanelModel).card.value > 0;
  return useSince(inSight && !covered && !moved, { unasked: true });
}
