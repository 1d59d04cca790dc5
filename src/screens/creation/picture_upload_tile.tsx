/*
 * Shows a local preview of the file while a PictureUpload sends it, and turns that upload's state
 * into a label. While it runs the label is a plain status; once it fails, the label becomes the
 * retry button and a discard button appears beside it. Success has no look of its own here, since
 * the owner is expected to act on onUploaded.
 */
import { Uploader } from '#media/upload/uploader.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { failureText } from '#ui_kit/run_action.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { useObjectUrl } from '#ui_kit/use_object_url.ts';
import { PictureUpload } from './picture_upload.ts';
import { RemovePictureButton } from './remove_picture_button.tsx';
import { texts } from './texts.ts';

interface PictureUploadTileProps {
  file: File;
  /** Tells the service where the uploaded picture is. */
  save: (url: string) => Promise<void>;
  /**
   * Part of the attempt: if it rejects, the tile shows failure and offers another try.
   */
  onUploaded: () => Promise<void>;
  /** The person gives up a picture that does not arrive. */
  onDiscard: () => void;
}

/** A chosen picture on its way to the person's own, with how far it has come. */
export function PictureUploadTile({ file, save, onUploaded, onDiscard }: PictureUploadTileProps) {
  const uploader = useHolder(Uploader);
  const layers = useLayers();
  // The controller holds the address already gained, so a retry has to reach this same instance
  // and not a new one.
  const upload = useController(
    () =>
      new PictureUpload(file, uploader, save, {
        done: onUploaded,
        failed: (error) => layers.toast(failureText(error)),
      }),
  );
  const address = useObjectUrl(file);
  const failed = upload.state.value === 'failed';
  // Keyed by the upload's states, so a new state needs a text here too.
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
