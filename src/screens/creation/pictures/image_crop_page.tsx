/*
 * Lets a person pick the part of a picture to keep and closes the layer with the redrawn file. The
 * editor and the confirm action share one `CropView`, from which confirming reads the area.
 * Cancelling closes the layer without a file.
 */
import { useState } from 'preact/hooks';
import { CropEditor, CropView } from '#media/editing/crop_editor.tsx';
import type { CropRequest } from '#media/editing/open_crop_page.ts';
import { redrawPicture } from '#media/editing/redraw_picture.ts';
import { texts as editingTexts } from '#media/editing/texts.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { shade } from '#ui_kit/frame/theme.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { texts } from '../texts.ts';

/** A page to crop a picture. Closes with the result. */
export function ImageCropPage({ file, ratio, title }: CropRequest) {
  const layer = useLayer();
  const run = useRunAction();
  // Kept in state so that each render hands the editor the same object that `confirm` reads.
  const [view] = useState(() => new CropView());
  const confirm = () =>
    run(
      async () => {
        const { area } = view;
        // Without an area there is nothing to redraw. Throwing keeps the second callback from
        // running, so the page stays open, and the message tells an unreadable picture from one
        // that is not ready.
        if (!area) throw new Error(view.unreadable ? editingTexts.unreadable : texts.pictureNotReady);
        return redrawPicture(file, { area });
      },
      (cropped) => layer.close(cropped.file),
    );
  return (
    <PageFrame
      title={title}
      scrolls={false}
      footer={
        <Row height={64} padding={[0, 25]} justify="between">
          <IconButton icon="close" size={30} label={texts.cancel} onPress={() => layer.close()} />
          <IconButton icon="check" size={30} label={texts.done} onPress={confirm} />
        </Row>
      }
    >
      <CropEditor picture={file} ratio={ratio} view={view} mask={shade(75)} />
    </PageFrame>
  );
}
