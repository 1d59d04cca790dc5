/*
 * Shows the new clips of a series in two groups, unfinished transfers above published clips under
 * review, or an empty state when both are missing. Both lists come from the transfer manager. Each
 * transfer row follows the progress and status of its own task and sends retries and removals back
 * to the manager, so the rows change when the manager's lists do.
 */
import { useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import type { TransferTask } from '#media/transfers/transfer_task.ts';
import { Platform, type StoredFile } from '#platform/platform.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center, Column } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useObjectUrl } from '#ui_kit/hooks/use_object_url.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { texts } from '../texts.ts';
import { ClipRow } from './clip_row.tsx';

/** The new clips of a series: first those that are uploading, then those in review. */
export function TransfersPage({ manager }: { manager: TransferManager }) {
  const [tasks, published] = [manager.tasks.value, manager.published.value];
  return (
    <PageFrame title={texts.transfers}>
      {tasks.length + published.length === 0 ? (
        <Center padding={[160, 0, 0, 0]}>
          <EmptyStateView message={texts.noTransfers} />
        </Center>
      ) : (
        <Column gap={15} padding={[15, 0]}>
          {tasks.map((task) => (
            <TaskRow key={task.id} task={task} manager={manager} />
          ))}
          {published.map((clip) => (
            <ClipRow
              key={`made ${clip.id}`}
              picture={<RemoteImage src={clip.coverUrl} height="100%" fit="cover" />}
              title={clip.title || texts.untitledClip}
              seconds={clip.seconds}
              note={{ text: texts.underReview, color: colors.greyText, align: 'right' }}
            />
          ))}
        </Column>
      )}
    </PageFrame>
  );
}

/**
 * Progress and failure together decide what the row shows. At 0 without a failure it says that the
 * clip is being prepared; at 0.429 it shows 42%; at 1 the overlay goes and the note says that the
 * clip is being submitted. A failure takes the place of that note and adds the retry button, and a
 * task that failed at 0 shows 0% instead of the preparing text.
 */
function TaskRow({ task, manager }: { task: TransferTask; manager: TransferManager }) {
  const layers = useLayers();
  const run = useRunAction();
  const progress = task.progress.value;
  const failure = task.status.value;
  const title = task.note || texts.untitledClip;
  // Asked for once per row, so that the many renders during an upload keep using the same cover
  // object.
  const [cover] = useState(() => manager.coverOf(task));
  const remove = async () => {
    if (!(await confirm(layers, { message: texts.askRemoveTransfer }))) return;
    // Only the removal itself is awaited, so the action ends with it and a failed removal rejects
    // inside `run`.
    await run(async () => {
      await manager.removeTask(task);
      // The notice goes through the layers and not through this row, so it can still appear after
      // the row has been unmounted.
      const tell = (submitted: boolean) => submitted && layers.toast(texts.alreadySubmitted);
      // The empty second handler drops a failed answer, which would otherwise become an unhandled
      // rejection.
      manager.isSubmitted(task).then(tell, () => {}); // the row is gone, and this may take a while
    });
  };
  return (
    <ClipRow
      picture={
        <>
          <TaskCover cover={cover} />
          {progress < 1 && (
            <div class="over">
              {/* A large video is first copied to the device's storage, which takes a while. */}
              {progress === 0 && failure === null ? texts.preparing : `${Math.floor(progress * 100)}%`}
            </div>
          )}
        </>
      }
      title={title}
      seconds={task.seconds}
      note={
        failure !== null
          ? { text: failure, color: colors.accent }
          : progress === 1
            ? { text: texts.submitting, color: colors.greyText }
            : undefined
      }
    >
      {failure !== null && (
        <IconButton
          icon="refresh"
          size={18}
          label={fillText(texts.retryTransfer, { title })}
          onPress={() => void manager.retryTask(task)}
        />
      )}
      <IconButton icon="trash" size={18} label={fillText(texts.removeTransfer, { title })} onPress={remove} />
    </ClipRow>
  );
}

/**
 * The cover is either a file held in memory, which needs an object URL, or one in the device's
 * storage, which the platform can address by folder and path.
 */
function TaskCover({ cover }: { cover: File | StoredFile }) {
  const { files } = useHolder(Platform);
  const picked = cover instanceof File;
  // Called for stored covers too, with null, because hooks must run in the same order at each
  // render.
  const pickedAddress = useObjectUrl(picked ? cover : null);
  const address = picked ? pickedAddress : files.url(cover.folder, cover.path);
  return address ? <img src={address} alt="" /> : null;
}
