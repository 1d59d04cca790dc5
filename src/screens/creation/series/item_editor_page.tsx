/*
 * Shows the two-step form of an ItemEditor and runs its actions. The editor comes from a draft,
 * and its value holders are passed down to the fields, which write to them directly. The first
 * step ends with a finished cover and valid texts, which lets the editor move to the prices. The
 * second step sends the changes of a known series or the full values of a new one. A saved edit
 * closes the layer with the result, while a new series leads to a question about adding clips.
 */
import type { ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import type { EditableItem } from '#data/posts/editable_item.ts';
import { RouteName } from '#data/route_name.ts';
import { openCropPage } from '#media/editing/open_crop_page.ts';
import { pickPhoto } from '#media/picking/pick_media.ts';
import { Uploader } from '#media/upload/uploader.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { ProgressBar } from '#ui_kit/feedback/progress_bar.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center, Column, Gap } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useObjectUrl } from '#ui_kit/hooks/use_object_url.ts';
import { useBack, useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { LanternArt } from '#ui_kit/pictures/illustration.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { TextField, type TextFieldProps, TextLengthCounter } from '#ui_kit/text/text_field.tsx';
import { COVER_RATIO, type CoverUpload } from '../pictures/cover_upload.ts';
import { CreationButton } from './creation_button.tsx';
import {
  ItemEditor,
  MAX_SERIES_TEXT_LENGTH,
  MAX_SERIES_TITLE_LENGTH,
  type NumberSetting,
} from './item_editor.ts';
import './item_editor_page.css';
import { LongTextField } from '../long_text_field.tsx';
import '../pictures/picture_slot.css';
import { CreationBackground } from '../creation_background.tsx';
import { texts } from '../texts.ts';
import { useDraft } from '../use_draft.ts';
import { SeriesRequests } from './series_requests.ts';

/** The page to create or edit a series of clips. */
export function ItemEditorPage({ item }: { item?: EditableItem }) {
  const gateway = useHolder(Gateway);
  const uploader = useHolder(Uploader);
  const layer = useLayer();
  const layers = useLayers();
  const navigation = useNavigation();
  const run = useRunAction();
  // The initialiser runs on the first render only, so later renders reuse the same SeriesRequests
  // instead of making one each time.
  const [requests] = useState(() => new SeriesRequests(gateway));
  // The key keeps drafts apart: 'series 7' for the series with id 7, and 'series ' with nothing
  // after it for a new one. The editor gets null for a new series, which turns off its refreshing.
  const draft = useDraft(`series ${item?.id ?? ''}`, () => new ItemEditor(uploader, requests, item ?? null));
  const editor = draft.content;
  useFresh(editor);
  const step = editor.onStep.value;

  // On the second step, going back only returns to the first, without a question, because the
  // editor keeps all values. On the first step it leaves the page, so the person is asked, in
  // other words if something has changed.
  useBack(async () => {
    const message = editor.changed ? texts.askLeaveEditor : texts.askLeave;
    if (step === 2) editor.back();
    else if (await confirm(layers, { message })) layer.close();
  });

  const showCreatedDialog = async (made: EditableItem) => {
    // The series exists by now, so the draft is given up before the question is put, whatever the
    // answer will be.
    draft.release();
    const body = (
      <Center gap={10}>
        <LanternArt />
        <Text size="large" weight={500} align="center" lineHeight={1.5}>
          {texts.seriesMade}
        </Text>
      </Center>
    );
    const question = { message: texts.seriesMade, body, cancel: texts.later, accept: texts.addNow };
    const more = await confirm(layers, question);
    // The layer may have closed while the question was open. Then there is nothing left to close
    // or replace.
    if (!layer.open) return;
    // Declining hands the new series to the opener of this layer. Accepting replaces the route
    // with the clip collection, which is given the id and the number of free clips.
    if (!more) layer.close(made);
    else void navigation.replace(RouteName.clipCollection, { seriesId: made.id, freeClips: made.freeClips });
  };
  // The options are built at each press, so the overlay depends on whether the cover upload had
  // failed at that moment.
  const goOn = () =>
    run(
      async () => {
        // Has to come before next(), which throws as long as the cover has no address.
        await editor.cover.uploadMissing();
        // Throws at the first invalid text, and the page then stays on this step.
        editor.next();
      },
      undefined,
      { overlay: editor.cover.failed.peek() },
    );
  // changes() and values() validate inside the action, before a request is made, so invalid input
  // stops here. For an existing series changes() also remembers what it returned, so a second
  // press after a failure sends those fields again, even if they were set back in between.
  const submit = () =>
    run(
      (here) =>
        item ? requests.update(item, editor.changes(), here) : requests.create(editor.values(), here),
      (saved) => (item ? layer.close(saved) : void showCreatedDialog(saved)),
    );

  return (
    <PageFrame title={item ? texts.editSeries : texts.newSeries} scrolls={false} background="none">
      <div class="item-editor-ground">
        <CreationBackground />
      </div>
      <Switcher show={step} ms={500} fills>
        <div style={{ overflow: 'hidden auto', height: '100%' }}>
          {step === 1 ? (
            <TextStep editor={editor} onNext={() => void goOn()} />
          ) : (
            <PriceStep editor={editor} label={item ? texts.saveSeries : texts.makeSeries} onSubmit={submit} />
          )}
        </div>
      </Switcher>
    </PageFrame>
  );
}

/**
 * Both text fields take their limits from the constants that validateTextInputs() checks, so the
 * form and the validation change together. The validation measures trimmed text, so spaces at the
 * ends do not count there.
 */
function TextStep({ editor, onNext }: { editor: ItemEditor; onNext: () => void }) {
  return (
    <div class="item-editor">
      <Words heading={texts.aboutSeries} text={texts.aboutSeriesText} />
      <Field label={texts.seriesCover}>
        <CoverSlot cover={editor.cover} />
      </Field>
      <LineField
        label={texts.seriesTitle}
        hint={texts.enterTitle}
        value={editor.title}
        limit={MAX_SERIES_TITLE_LENGTH}
        limitsUnits
        trailing={<TextLengthCounter text={editor.title} limit={MAX_SERIES_TITLE_LENGTH} />}
      />
      <Field label={texts.seriesText}>
        <LongTextField
          label={texts.seriesText}
          hint={texts.enterText}
          value={editor.description}
          limit={MAX_SERIES_TEXT_LENGTH}
          height={120}
          size="large"
        />
      </Field>
      <Gap size={10} />
      <CreationButton label={texts.nextStep} onPress={onNext} />
    </div>
  );
}

interface PriceStepProps {
  editor: ItemEditor;
  label: string;
  onSubmit: () => void;
}

/**
 * The label and the action come from the page, so this step is the same for a new and an existing
 * series.
 */
function PriceStep({ editor, label, onSubmit }: PriceStepProps) {
  return (
    <div class="item-editor">
      <NumberField label={texts.wholePrice} hint={texts.enterWholePrice} setting={editor.wholePrice} />
      <NumberField label={texts.clipPrice} hint={texts.enterClipPrice} setting={editor.clipPrice} />
      <NumberField label={texts.freeClips} hint={texts.enterFreeClips} setting={editor.freeClips} />
      <Gap size={10} />
      <CreationButton label={label} onPress={onSubmit} />
      <Words heading={texts.salesNotice} text={texts.salesNoticeText} />
    </div>
  );
}

/**
 * Correction happens in two stages on the text in setting.input. Each input event lowers a value
 * above the maximum, so a whole price of 123456 becomes 99999, but a 5 stays because more digits
 * may follow. Submitting raises it to the minimum, 100. A 5 that is not submitted stays as it is,
 * and validate() refuses it later.
 */
function NumberField({ label, hint, setting }: { label: string; hint: string; setting: NumberSetting }) {
  return (
    <LineField
      label={label}
      hint={hint}
      keyboard="numeric"
      value={setting.input}
      onInput={() => setting.typed()}
      onSubmit={() => setting.submitted()}
    />
  );
}

/** A field of one line. The Enter key finishes it and closes the keyboard. */
function LineField({ onSubmit, ...field }: TextFieldProps) {
  const input = useRef<HTMLInputElement | HTMLTextAreaElement>(null);
  // The caller's onSubmit is run from here, so a field without one, such as the title, still loses
  // focus on Enter. It runs before the blur, so a number is corrected by the time the keyboard
  // closes.
  const finish = () => {
    onSubmit?.();
    input.current?.blur();
  };
  return (
    <Field label={field.label}>
      <TextField {...field} onSubmit={finish} enterKey="done" inputRef={input} />
    </Field>
  );
}

/**
 * The caption is plain text and not tied to the control. The controls inside get their name
 * through a label of their own.
 */
function Field({ label, children }: { label: string; children: ComponentChildren }) {
  return (
    <Column gap={10}>
      <Text size="body" color={colors.greyText}>
        {label}
      </Text>
      {children}
    </Column>
  );
}

/**
 * With pre-line, line breaks inside the text are kept, so one string can hold several paragraphs.
 */
function Words({ heading, text }: { heading: string; text: string }) {
  return (
    <Column gap={6}>
      <Text as="h2" size="large" weight={600}>
        {heading}
      </Text>
      <Text
        as="p"
        size="compact"
        color={colors.faintText}
        lineHeight={1.7}
        style={{ whiteSpace: 'pre-line' }}
      >
        {text}
      </Text>
    </Column>
  );
}

/**
 * The picture is chosen in order: the preview of a picked file, then the stored cover, then a plus
 * sign. The preview wins while both exist, so the person sees their latest choice. A press leads
 * through picking, cropping and uploading in each of these states.
 */
function CoverSlot({ cover }: { cover: CoverUpload }) {
  const { gallery } = useHolder(Platform);
  const navigation = useNavigation();
  const run = useRunAction();
  const preview = useObjectUrl(cover.coverPreview.value);

  // Another picture may be chosen while the first is still uploading.
  const upload = (file: File) => run(() => cover.upload(file), undefined, { overlay: false, key: file });
  // Leaving the crop page without a result uploads nothing, and the present cover stays.
  const cropAndUpload = async (file: File) => {
    const cropped = await openCropPage(navigation, { file, ratio: COVER_RATIO });
    if (cropped) await upload(cropped);
  };
  // Cropping starts from the result callback and is not awaited, so the picking action is over
  // before the crop page opens. The upload then runs as an action of its own, with the cropped
  // file as its key.
  const pickAndUploadCover = () =>
    run(
      () => pickPhoto(gallery),
      (file) => file && void cropAndUpload(file),
      { overlay: false },
    );
  return (
    <Pressable class="picture-slot" label={texts.seriesCover} onPress={pickAndUploadCover}>
      {preview ? (
        <>
          <img src={preview} alt="" />
          <CoverProgress cover={cover} />
        </>
      ) : cover.coverUrl ? (
        <>
          <RemoteImage src={cover.coverUrl} height="100%" fit="cover" />
          <div class="strip">{texts.changeCover}</div>
        </>
      ) : (
        <Center height="100%">
          <Icon name="plus" size={35} color={colors.faintText} />
        </Center>
      )}
    </Pressable>
  );
}

/**
 * Failure is tested before progress, so an upload that broke off at 60% shows the message and not
 * the bar. The percentage is rounded down: 0.999 gives 99%, and at 1 the strip has already taken
 * its place.
 */
function CoverProgress({ cover }: { cover: CoverUpload }) {
  // Progress that is not known yet counts as 0, so the bar starts empty.
  const progress = cover.uploadProgress.value ?? 0;
  if (cover.failed.value) return <div class="loading">{texts.coverNotUploaded}</div>;
  if (progress >= 1) return <div class="strip">{texts.changeCover}</div>;
  return (
    <div class="loading">
      {Math.floor(progress * 100)}%
      <ProgressBar value={progress} label={texts.uploading} />
    </div>
  );
}
