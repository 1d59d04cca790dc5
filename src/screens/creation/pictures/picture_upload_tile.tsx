/*
 * Shows a chosen file while it is being added to the person's pictures. A `PictureUpload` does the
 * work, and its state decides between a status text and, after a failure, a button to try again
 * beside one to give up. The tile does not remove itself: the callbacks leave that to its parent.
 */
import { Uploader } from '#media/upload/uploader.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useObjectUrl } from '#ui_kit/hooks/use_object_url.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts } from '../texts.ts';
import { PictureUpload } from './picture_upload.ts';
import { RemovePictureButton } from './remove_picture_button.tsx';

interface PictureUploadTileProps {
  file: File;
  /** Sends the address of the uploaded picture to the service. */
  save: (url: string, signal: AbortSignal) => Promise<void>;
  /**
   * A rejection counts as a failed upload; trying again then repeats `save` and this call.
   */
  onUploaded: () => Promise<void>;
  /** Called when the person gives up an upload that has failed. */
  onDiscard: () => void;
}

/** A tile with the upload progress of an own picture. */
export function PictureUploadTile({ file, save, onUploaded, onDiscard }: PictureUploadTileProps) {
  const uploader = useHolder(Uploader);
  const layers = useLayers();
  const upload = useController(
    () =>
      new PictureUpload(file, uploader, save, {
        done: onUploaded,
        // The toast gives the reason, since the tile itself has only a fixed text for failures.
        failed: (error) => layers.toast(failureText(error)),
      }),
  );
  // The preview comes from the local file, so it does not wait for the upload.
  const address = useObjectUrl(file);
  const failed = upload.state.value === 'failed';
  // Has one text for each state of the upload, so a new state needs an entry here.
  const label = { uploading: texts.uploading, saving: texts.saving, failed: texts.uploadFailed };
  return (
    <div>
      {address && <img src={address} alt="" style={{ width: '100%', height: '100%', objectFit: 'cover' }} />}
      {failed ? (
        <>
          <Pressable class="picture-upload failed" onPress={() => void upload.submit()}>
            {label.failed}
          </Pressable>
          <RemovePictureButton label={texts.discardPicture} onPress={onDiscard} />
        </>
      ) : (
        <div class="picture-upload" role="status">
          {label[upload.state.value]}
        </div>
      )}
    </div>
  );
}
