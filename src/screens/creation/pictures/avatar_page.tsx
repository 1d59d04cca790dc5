/*
 * Lets a person pick a profile picture from offered or own ones, or add one from the device. The
 * sections share one OwnPictures controller: cells set its selection, the preview and the bottom
 * bar follow it, and the bar applies it. A new picture goes from picking through cropping into the
 * pending files, where a tile uploads it and then has the own list refreshed. Pending files also
 * decide whether leaving needs a question and whether the page closes after a choice is applied.
 */
import type { ComponentChildren } from 'preact';
import { AccountStateStore } from '#account/account_state_store.ts';
import { fillText } from '#core/text_table.ts';
import { openCropPage } from '#media/editing/open_crop_page.ts';
import { pickPhoto } from '#media/picking/pick_media.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import { RiskNotice } from '#shared/links/risk_notice.tsx';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { ConfirmDialogView, confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { Box, Center, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useBack, useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Skeleton } from '#ui_kit/pictures/skeleton.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import './avatar_page.css';
import { texts } from '../texts.ts';
import { type GalleryPhoto, MAX_OWN_PICTURES, OwnPictures } from './own_pictures.ts';
import { PictureUploadTile } from './picture_upload_tile.tsx';
import { RemovePictureButton } from './remove_picture_button.tsx';

/** The page where people choose their profile picture or upload a new one. */
export function AvatarPage() {
  const gateway = useHolder(Gateway);
  const account = useHolder(AccountStateStore);
  const pictures = useController(() => new OwnPictures(gateway, account));
  useFresh(pictures);
  useFresh(account);
  const layer = useLayer();
  const layers = useLayers();
  const uploading = pictures.pendingFiles.value.length > 0; // closing the page stops the upload
  // Refusing the question leaves the page and its uploads as they are.
  const leave = async () => {
    if (await confirm(layers, { message: texts.askLeavePictures })) layer.close();
  };
  // The question is in the way only while something would be lost; otherwise going back works as
  // usual.
  useBack(uploading ? leave : undefined);
  // Runs after the choice has been applied. It peeks at the pending files at that moment, not at
  // the last render, and keeps the page open while one is still there, because closing would stop
  // its upload.
  const used = () => {
    if (pictures.pendingFiles.peek().length === 0) layer.close();
  };
  return (
    <PageFrame title={texts.avatar} footer={<ChoiceBar pictures={pictures} onUsed={used} />}>
      <Box padding={[0, 15]}>
        <Center padding={[40, 0, 36, 0]}>
          <Preview pictures={pictures} />
        </Center>
        <Presets pictures={pictures} />
        <Own pictures={pictures} />
      </Box>
    </PageFrame>
  );
}

interface PicturesProps {
  pictures: OwnPictures;
}

/**
 * Shows the selected picture as if it were already in use, without touching the account record.
 * With nothing selected, the account's own picture is shown.
 */
function Preview({ pictures }: PicturesProps) {
  const account = useHolder(AccountStateStore).accountRecord.value;
  // The gap has the avatar's size, so the content below doesn't jump when the account arrives.
  if (!account) return <Gap size={120} />;
  const avatarUrl = pictures.selected.value?.url ?? account.avatarUrl;
  return <UserAvatarView profile={{ ...account, avatarUrl }} size={120} />;
}

function Presets({ pictures }: PicturesProps) {
  const run = useRunAction();
  const [busy, whileBusy] = useBusy();
  // Runs without an overlay, since the turning icon and the disabled button already show that it
  // is busy.
  const refresh = () =>
    whileBusy(() => run(() => pictures.refreshPresetPhotos(), undefined, { overlay: false }));
  const { items: photos, loaded } = pictures.presets.state.value;
  return (
    <>
      <Row height={44} justify="between">
        <Text as="h2" size="large" weight={500}>
          {texts.presets}
        </Text>
        <Pressable
          onPress={refresh}
          disabled={busy}
          style={{ display: 'flex', alignItems: 'center', gap: 5 }}
        >
          <span class={busy ? 'refresh-icon turning' : 'refresh-icon'}>
            <Icon name="refresh" size={15} color={colors.faintText} />
          </span>
          <Text size="body" color={colors.faintText}>
            {texts.anotherSet}
          </Text>
        </Pressable>
      </Row>
      <div class="picture-grid" role="radiogroup" aria-label={texts.presets}>
        {!loaded && <MissingPhotos list={pictures.presets} places={10} />}
        {photos.map((photo, at) => (
          <PhotoCell
            key={photo.id}
            photo={photo}
            name={fillText(texts.choosePicture, { group: texts.presets, number: at + 1 })}
            pictures={pictures}
          />
        ))}
      </div>
    </>
  );
}

function Own({ pictures }: PicturesProps) {
  const layers = useLayers();
  const navigation = useNavigation();
  const { gallery } = useHolder(Platform);
  const run = useRunAction();
  const { items: photos, loaded } = pictures.own.state.value;

  // Leaving the crop page without a result adds nothing. A cropped file becomes pending, which
  // makes its upload tile appear in the grid below.
  const cropPhoto = async (file: File) => {
    const cropped = await openCropPage(navigation, { file, ratio: 1, title: texts.cropAvatar });
    if (cropped) pictures.addFile(cropped);
  };
  // A picker that throws leads to the notice, which yields null like an empty pick, so both end
  // here without cropping. The crop page is not awaited: the action is over once a file is picked,
  // however long the person spends cropping.
  const addPhoto = () =>
    run(
      () => pickPhoto(gallery).catch(() => showRiskNotice(layers)),
      (file) => file && void cropPhoto(file),
      { overlay: false },
    );
  // The question comes first and outside the action, so nothing counts as running while the person
  // decides.
  const deletePhoto = async (photo: GalleryPhoto) => {
    const sure = await confirm(layers, { message: texts.askDeletePicture });
    if (sure) await run(() => pictures.deleteMyPhoto(photo));
  };

  // Files on their way take places too: were the limit 10, then 7 own pictures and 3 pending ones
  // would hide the add button. Otherwise more could be started than there is room for. The button
  // also waits for the list to load, because until then the number of own pictures isn't known.
  const full = photos.length + pictures.pendingFiles.value.length >= MAX_OWN_PICTURES;
  return (
    <>
      <Row height={44}>
        <Text as="h2" size="large" weight={500}>
          {texts.ownPictures}
        </Text>
      </Row>
      <div class="picture-grid" role="radiogroup" aria-label={texts.ownPictures}>
        {!loaded && <MissingPhotos list={pictures.own} places={1} />}
        {photos.map((photo, at) => (
          <PhotoCell
            key={photo.id}
            photo={photo}
            name={fillText(texts.choosePicture, { group: texts.ownPictures, number: at + 1 })}
            pictures={pictures}
          >
            <RemovePictureButton
              label={fillText(texts.deletePicture, { number: at + 1 })}
              onPress={() => void deletePhoto(photo)}
            />
          </PhotoCell>
        ))}
        {pictures.pendingFiles.value.map((file) => (
          <PictureUploadTile
            key={file}
            file={file}
            save={(url, signal) => pictures.savePictureAddress(url, signal)}
            onUploaded={() => pictures.onPendingUploaded(file)}
            onDiscard={() => pictures.discardFile(file)}
          />
        ))}
        {loaded && !full && (
          <Pressable
            label={texts.addPicture}
            onPress={addPhoto}
            style={{ display: 'grid', placeItems: 'center', background: colors.field }}
          >
            <Icon name="plus" size={22} color={colors.greyText} />
          </Pressable>
        )}
      </div>
      <Text size="compact" color={colors.faintText} style={{ paddingBottom: 20 }}>
        {fillText(texts.ownLimit, { limit: MAX_OWN_PICTURES })}
      </Text>
    </>
  );
}

/** Grey places while the pictures load, then the reason why they are missing and a button to load them again. */
function MissingPhotos({ list, places }: { list: OwnPictures['own']; places: number }) {
  // While a reload runs, busy outweighs the old error, so the grey places return instead of the
  // message. If the reload fails, the list's error shows again with its button.
  const [busy, run] = useBusy();
  const { error } = list.state.value;
  if (error === undefined || busy) {
    // The places are all alike and never change order, so the index is enough as a key.
    return Array.from({ length: places }, (_, at) => <Skeleton key={at} height="auto" radius={8} />);
  }
  return (
    <Row class="missing" gap={12} align="center">
      <Text size="body" color={colors.greyText}>
        {failureText(error)}
      </Text>
      <Pressable onPress={() => run(() => list.refresh())}>
        <Text size="body" color={colors.accent}>
          {kitTexts.reload}
        </Text>
      </Pressable>
    </Row>
  );
}

/** Explains that the phone blocks access to pictures because it considers the application a risk. */
async function showRiskNotice(layers: LayerStack): Promise<null> {
  const body = (
    <Center gap={10}>
      <Text size="large" weight={500} align="center">
        {texts.picturesUnreachable}
      </Text>
      <RiskNotice size="compact" />
    </Center>
  );
  // Waits until the dialog has closed, so the caller's action lasts as long as the notice.
  await layers.dialog(
    (layer) => (
      <ConfirmDialogView
        body={body}
        neutralButton={{ label: texts.understood, onTap: () => layer.close() }}
      />
    ),
    { label: texts.picturesUnreachable },
  );
  // Stands for no picture, so the result fits where a picked file or nothing is expected.
  return null;
}

interface PhotoCellProps extends PicturesProps {
  photo: GalleryPhoto;
  name: string;
  children?: ComponentChildren;
}

/**
 * The children lie beside the pressable and not inside it, so pressing a remove button isn't also
 * a press on the radio choice.
 */
function PhotoCell({ photo, name, pictures, children }: PhotoCellProps) {
  const { review } = photo;
  // A picture without a review keeps a falsy status and gets neither badge nor addition to its
  // label. One that is pending carries the waiting text in both, so it can be heard as well as
  // seen.
  const status = review && { pending: texts.pictureWaits, refused: texts.pictureRefused }[review];
  return (
    <div>
      <Pressable
        role="radio"
        selected={pictures.isSelected(photo)}
        label={status ? `${name}，${status}` : name}
        onPress={() => pictures.selectPhoto(photo)}
      >
        <RemoteImage src={photo.url} height="100%" fit="cover" radius={8} />
        {status && (
          <span class={review === 'refused' ? 'picture-upload failed' : 'picture-upload'}>{status}</span>
        )}
      </Pressable>
      {children}
    </div>
  );
}

/** Slides in once another picture is chosen. */
function ChoiceBar({ pictures, onUsed }: PicturesProps & { onUsed: () => void }) {
  // The bar stays mounted and only changes its class, which lets the styles animate it both ways.
  // Cancelling clears the selection, and that alone hides it.
  const run = useRunAction();
  const chosen = pictures.selected.value !== null;
  return (
    <div class={chosen ? 'avatar-choice' : 'avatar-choice hidden'}>
      <div>
        <Row justify="center" padding={[10, 15, 20, 15]}>
          <div style={{ flex: `0 1 ${computeDialogWidth()}px` }}>
            <PrimaryButton
              label={texts.use}
              width="100%"
              onPress={() => run(() => pictures.applySelectedPhoto(), onUsed)}
            />
          </div>
          <Pressable
            onPress={() => pictures.selectPhoto(null)}
            style={{ flex: 'none', padding: '0 10px 0 20px' }}
          >
            <Text size="large" weight={500} color={colors.greyText}>
              {texts.cancel}
            </Text>
          </Pressable>
        </Row>
      </div>
    </div>
  );
}
