/*
 * Checks that the notice about an already submitted clip appears even if the clip's row disappears
 * while the removal question is still open. A real task sits in a makeshift manager, and the page
 * is rendered inside a layer host, which shows both the question and the notice.
 */
import { expect, test } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import { TransferTask } from '#media/transfers/transfer_task.ts';
import { Platform } from '#platform/platform.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { TransfersPage } from './transfers_page.tsx';

test('says when a removed clip was already submitted, also when its row is gone before the answer', async () => {
  const names = { videoName: 'video', coverName: 'cover' };
  const task = releaseAfterTest(new TransferTask('1', '7', '1', names, 31, '第一集'));
  const tasks = new ValueHolder<readonly TransferTask[]>([task]);
  // Has just the members that this test reaches, hence the cast. The tasks are in a real holder so
  // that the test can empty the list later.
  const manager = {
    tasks,
    published: new ValueHolder([]),
    // A `File` is shown through an object URL, so the empty `files` of the platform below is never
    // asked for an address.
    coverOf: () => new File([], 'cover'),
    removeTask: async () => {},
    isSubmitted: async () => true,
  } as unknown as TransferManager;
  const layers = releaseAfterTest(new LayerStack());
  const holders = releaseAfterTest(new HolderScope()).lend(Platform, { files: {} } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <TransfersPage manager={manager} />
      </LayerHost>
    </HolderProvider>,
  );
  await view.getByRole('button', { name: '移除 第一集' }).click();
  // Removes the row while its handler still waits for the answer; the handler has to finish
  // without it.
  tasks.value = []; // the upload has ended while the question was open
  await view.getByRole('button', { name: '确定' }).click();
  await expect.element(view.getByText('来不及移除')).toBeVisible();
});
