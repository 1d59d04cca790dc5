import { useEffect } from 'preact/hooks';
import { ConfirmDialogView } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';

/**
 * Shows why the person was removed from the room, once no other page covers it: they may be in a call, which goes on.
 * The room's picture and sound stop, and the only button leaves the page.
 */
export function useRemovalNotice(layers: LayerStack): void {
  const { removed } = useHolder(RoomStateHolder);
  const media = useHolder(RoomMediaController);
  const page = useLayer();
  const message = removed.value;
  useEffect(() => {
    if (message === null) return;
    media.closed.value = true;
    let left = false;
    const tell = () =>
      void layers.dialog(
        (dialog) => {
          const leave = () => {
            dialog.close();
            page.close();
          };
          return <ConfirmDialogView message={message} neutralButton={{ label: texts.leave, onTap: leave }} />;
        },
        { closesByTouch: false, closesByBack: false, barrier: 'rgb(0 0 0 / 78%)', label: message },
      );
    void page.whenUncovered().then(() => left || tell());
    return () => {
      left = true;
    };
  }, [message]);
}
