/*
 * Shares the room as a text with a link and, where the player yields one, a picture of the video.
 * The whole action goes through the common runner, and the values are read at the moment of the
 * call.
 */
import { fillText } from '#core/text_table.ts';
import { Platform } from '#platform/platform.ts';
import { useRunAction } from '#ui_kit/run_action.ts';
import { useCopyText } from '#ui_kit/use_copy_text.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';
import { RoomMediaController } from './video/room_media_controller.ts';

/** Hands the room's picture and the way to it to another application; where there is none, the way is copied. */
export function useShareRoom(): () => void {
  const { share } = useHolder(Platform);
  const { detail, host } = useHolder(RoomStateHolder);
  const media = useHolder(RoomMediaController);
  const run = useRunAction();
  const copy = useCopyText();
  return () =>
    void run(async () => {
      // Peeking reads the current value without subscribing the view. Before the details are there
      // the link is empty.
      const link = detail.peek()?.qrText ?? '';
      const text = fillText(texts.shareText, { name: host.peek().displayName ?? '', link });
      if (!share.available) {
        await copy(text);
        return;
      }
      // Without a player the result is undefined, and the text is shared without a file.
      const picture = await media.player.peek()?.capturePicture();
      await share.share({
        text,
        file: picture ? new File([picture], 'room.jpg', { type: picture.type }) : undefined,
      });
    });
}
