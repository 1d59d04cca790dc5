import { useEffect } from 'preact/hooks';
import { ConfirmDialogView } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';

/**
 * Shows why the person was removed from the room. They can first finish what outlasts the room, such as a call or a
 * purchase. The room's picture and sound stop, and the only button leaves the page.
 */
export function useRemovalNotice(outside: LayerStack, inside: LayerStack): void {
  const { removed } = useHolder(RoomStateHolder);
  const media = useHolder(RoomMediaController);
  const page = useLayer();
  const message = removed.value;
  const busy = message !== null && (page.covered.value || inside.depth.value > 0);
  useEffect(() => {
    if (message === null) return;
    media.closed.value = true;
    inside.viewEnded();
  }, [message]);
  useEffect(() => {
    if (message === null || busy) return;
    const leave = { label: texts.leave, since: performance.now(), onTap: () => page.close() };
    const notice = outside.open(
      'dialog',
      () => <ConfirmDialogView message={message} neutralButton={leave} />,
      { closesByTouch: false, closesByBack: false, barrier: 'rgb(0 0 0 / 78%)', label: message },
    );
    return () => notice.close();
  }, [message, busy]);
}
