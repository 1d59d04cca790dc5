/*
 * Lists the clips of a series with their free or paid marks and lets a person open, delete or
 * rename each one. The clip collection is both the source of the rows and the target of deletions
 * and renames; the actions are bundled in one hook and reach the player, dialogs and sheets
 * through navigation and layers. Deleting waits for a confirmation, and renaming waits for the
 * text that a sheet gives back. A rename that fails leads back to the sheet with the typed text
 * still in it.
 */
import type { ComponentChildren } from 'preact';
import { useMemo } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { Clip } from '#data/posts/clip.ts';
import { RouteName } from '#data/route_name.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { texts } from '../texts.ts';
import type { ClipCollection } from './clip_collection.ts';
import { ClipRow } from './clip_row.tsx';
import { ClipTitleSheet } from './clip_title_sheet.tsx';

interface ClipListProps {
  collection: ClipCollection;
  transfers: TransferManager;
  header: ComponentChildren;
}

/** The clips of a series, to open, rename and delete them. */
export function ClipList({ collection, transfers, header }: ClipListProps) {
  const { open, remove, rename } = useClipActions(collection);
  // Clips numbered up to this count are free: at 3, clip 3 is marked free and clip 4 paid, while a
  // clip without a number gets no mark.
  const freeClips = collection.freeClips.value;
  // The actions are new functions at each render, so naming them as dependencies would defeat the
  // memo. The captured ones stay usable because they work on the same collection.
  const renderClip = useMemo(
    () => (clip: Clip) => (
      <ListedClip
        clip={clip}
        free={clip.number === null ? null : clip.number <= freeClips}
        onOpen={() => open(clip)}
        onRemove={() => void remove(clip)}
        onRename={() => void rename(clip)}
      />
    ),
    [collection, freeClips],
  );
  return (
    <RefreshList
      list={collection}
      keyOf={keyOfClip}
      gap={15}
      header={header}
      renderItem={renderClip}
      footer={texts.holdToDelete}
      empty={<NoClips transfers={transfers} />}
    />
  );
}

const keyOfClip = ({ id }: Clip) => id;

/** Shown for a series without clips. The first one may be uploading. */
function NoClips({ transfers }: { transfers: TransferManager }) {
  return <EmptyStateView message={transfers.count.value > 0 ? texts.clipsToCome : texts.noClips} />;
}

function useClipActions(collection: ClipCollection) {
  const layers = useLayers();
  const navigation = useNavigation();
  const run = useRunAction();

  const open = ({ number }: Clip) => {
    const { seriesId } = collection;
    // A clip without a number has null here, which becomes undefined, so the player is given no
    // number to begin with.
    void navigation.push(RouteName.clipPlayer, { seriesId, firstNumber: number ?? undefined });
  };
  const remove = async (clip: Clip) => {
    if (await confirm(layers, { message: texts.askDeleteClip })) await run(() => collection.deleteClip(clip));
  };
  /** `written` is what the person has typed before a failure. */
  const rename = async (clip: Clip, written?: string) => {
    // Resolves with the submitted text, or with undefined when the sheet is closed without
    // submitting.
    const title = await layers.sheet<string>(
      (sheet) => (
        <ClipTitleSheet
          clip={clip}
          collection={collection}
          written={written}
          onSubmit={(text) => sheet.close(text)}
        />
      ),
      { label: texts.clipTitle },
    );
    // Compared with undefined on purpose: an empty string is a submitted title too and goes on to
    // the collection.
    if (title === undefined) return;
    // Starts the rename over with the text that was just submitted, so the sheet opens with it
    // instead of the present title. The new round is not awaited, because the return value is
    // needed at once.
    const writeAgain = () => {
      void rename(clip, title);
      return false; // the failure has yet to be shown
    };
    await run(() => collection.renameClip(clip, title), undefined, { failed: writeAgain });
  };
  return { open, remove, rename };
}

const PAID_COLOR = 'rgb(255 167 36)';

interface ListedClipProps {
  clip: Clip;
  /** Null for a clip without a number. */
  free: boolean | null;
  onOpen: () => void;
  onRemove: () => void;
  onRename: () => void;
}

function ListedClip({ clip, free, onOpen, onRemove, onRename }: ListedClipProps) {
  const number = clip.number === null ? '' : fillText(texts.clipNumber, { number: clip.number });
  // The fallback needs both parts to be empty: a numbered clip without a title shows just its
  // number.
  const title = `${number}${clip.title}` || texts.untitledClip;
  // The edit button lies over the row as a sibling of the pressable, not inside it, so pressing it
  // does not also open the clip. The empty box of 44 pixels in the row keeps the words from
  // running under it.
  return (
    <div style={{ position: 'relative' }}>
      <Pressable onPress={onOpen} onLongPress={onRemove} style={{ width: '100%' }}>
        <ClipRow
          picture={<RemoteImage src={clip.coverUrl} height="100%" fit="cover" />}
          title={title}
          seconds={clip.seconds}
          note={
            free === null
              ? undefined
              : { text: free ? texts.free : texts.paid, color: free ? colors.faintText : PAID_COLOR }
          }
        >
          <div style={{ width: 44 }} />
        </ClipRow>
      </Pressable>
      <div style={{ position: 'absolute', top: 38, right: 9 }}>
        <IconButton
          icon="edit"
          size={20}
          color={colors.greyText}
          label={fillText(texts.renameThisClip, { title })}
          onPress={onRename}
        />
      </div>
    </div>
  );
}
