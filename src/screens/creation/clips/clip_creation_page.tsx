/*
 * Collects the description, video and cover of a new clip in a ClipForm and hands the finished
 * clip to whoever opened the page. The form holds the state: the video section writes picked files
 * into it and shows its pictures, while the page reads it on submit and on Back. A video is picked
 * first and then described before it enters the form, and a cover can be chosen only once a video
 * is there. The upload itself is not started here but by the opener, which receives the clip.
 */
import type { ComponentChildren } from 'preact';
import { RouteName } from '#data/route_name.ts';
import { describeVideo, pickVideo } from '#media/picking/pick_media.ts';
import { Platform } from '#platform/platform.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useObjectUrl } from '#ui_kit/hooks/use_object_url.ts';
import { useBack, useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { ClipForm } from './clip_form.ts';
import './clip_creation_page.css';
import { LongTextField } from '../long_text_field.tsx';
import { CreationButton } from '../series/creation_button.tsx';
import '../pictures/picture_slot.css';
import { RemovePictureButton } from '../pictures/remove_picture_button.tsx';
import { texts } from '../texts.ts';
import { useDraft } from '../use_draft.ts';

const MAX_DESCRIPTION_LENGTH = 140;

/** The page that creates a clip: video, cover and description. Closes with a `NewClip`. */
export function ClipCreationPage({ seriesId }: { seriesId: string }) {
  const layer = useLayer();
  const layers = useLayers();
  const { content: form } = useDraft(`clip of ${seriesId}`, () => new ClipForm());
  // An untouched form closes without a question. Back closes the page without a clip, so the
  // opener gets undefined and adds no upload.
  useBack(async () => {
    if (form.empty || (await confirm(layers, { message: texts.askLeaveEditor }))) layer.close();
  });
  // The form yields no clip while the video is missing; the page then stays open with a message.
  // Otherwise the clip becomes the result that the opener awaits.
  const submit = () => {
    const { clip } = form;
    if (clip) layer.close(clip);
    else layers.toast(texts.videoNeeded);
  };
  return (
    <PageFrame title={texts.newClip} footer={<CreationButton label={texts.startUpload} onPress={submit} />}>
      <Column gap={15} padding={[15, 20]}>
        <SectionLabel>{texts.description}</SectionLabel>
        <LongTextField
          label={texts.description}
          hint={texts.describeClip}
          value={form.description}
          limit={MAX_DESCRIPTION_LENGTH}
          height={137}
          size="compact"
        />
        <SectionLabel>{texts.video}</SectionLabel>
        <VideoSection form={form} />
        <Text size="mini" weight={500} color={colors.faintText}>
          {texts.videoRules}
        </Text>
      </Column>
    </PageFrame>
  );
}

function SectionLabel({ children }: { children: string }) {
  return (
    <Text as="h2" size="body" weight={400} color={colors.greyText}>
      {children}
    </Text>
  );
}

function VideoSection({ form }: { form: ClipForm }) {
  const { gallery } = useHolder(Platform);
  const navigation = useNavigation();
  const run = useRunAction();
  const video = form.video.value;

  // The form changes only after the file has been described, so a file that can't be described
  // leaves the earlier video in place.
  const use = (file: File) =>
    run(
      () => describeVideo(file),
      (picked) => form.applyPickedVideo(picked),
      { key: file },
    );
  // Serves both the empty slot and the change of a video. Without a chosen file nothing happens,
  // and the form keeps what it had.
  const pick = () =>
    run(
      () => pickVideo(gallery),
      (file) => file && void use(file),
      { overlay: false },
    );
  // The cover page gets the original file and its duration. If it closes without a choice, the
  // present cover stays.
  const pickCover = async () => {
    if (!video) return;
    const chosen: File | undefined = await navigation.push(RouteName.videoCover, {
      file: video.original,
      durationSeconds: video.durationSeconds,
    });
    if (chosen) form.chooseCover(chosen);
  };

  // The row's width leaves out the page's side padding of 20 on both sides: a screen 390 wide
  // gives 350.
  return (
    <Switcher show={video !== null} ms={300}>
      <Row gap={12} width={screenMetrics.value.width - 40}>
        {video && (
          <Slot label={texts.changeCover} picture={form.cover.value} onPress={pickCover}>
            <div class="strip">{texts.cover}</div>
          </Slot>
        )}
        {video ? (
          <Slot label={texts.changeVideo} picture={video.firstFrame} onPress={pick}>
            <div class="shade" />
            <RemovePictureButton label={texts.removeVideo} onPress={() => form.removePickedVideo()} />
          </Slot>
        ) : (
          <div class="picture-slot clip-slot">
            <Pressable onPress={pick}>
              <Icon name="plus" size={38} color={colors.faintText} />
              <Text size="mini" color={colors.faintText}>
                {texts.addVideo}
              </Text>
            </Pressable>
          </div>
        )}
      </Row>
    </Switcher>
  );
}

interface SlotProps {
  label: string;
  picture: Blob | null;
  onPress: () => void;
  children: ComponentChildren;
}

/**
 * The children lie beside the pressable area, not inside it, so the remove button is a target of
 * its own. The label names the slot, since its image has an empty alt text; without a picture the
 * slot can still be pressed.
 */
function Slot({ label, picture, onPress, children }: SlotProps) {
  const address = useObjectUrl(picture);
  return (
    <div class="picture-slot clip-slot">
      <Pressable label={label} onPress={onPress}>
        {address && <img src={address} alt="" />}
      </Pressable>
      {children}
    </div>
  );
}
