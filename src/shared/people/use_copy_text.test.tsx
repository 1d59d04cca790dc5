/*
 * Checks that `useCopyText` hands the text to the platform's clipboard and tells the person the
 * outcome in a toast. Both cases run the same steps and differ in whether the fake clipboard
 * resolves or rejects.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HolderScope } from '#core/holder_scope.ts';
import { Platform } from '#platform/platform.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useCopyText } from './use_copy_text.ts';

function CopyButton() {
  const copy = useCopyText();
  return (
    <button type="button" onClick={() => copy('10001')}>
      copy
    </button>
  );
}

// Each row holds the end of the test's name, the clipboard's answer and the expected toast. The
// rejected row expects the error's own message, so the reason must not be replaced by a general
// text.
test.each([
  ['that it was copied', async () => {}, '已复制'],
  ['why it was not', () => Promise.reject(new Error('没有权限')), '没有权限'],
])('a toast says %s', async (_, answer, told) => {
  const write = vi.fn<(text: string) => Promise<void>>(answer);
  const scope = new HolderScope().lend(Platform, { clipboard: { write } } as Partial<Platform> as Platform);
  const layers = new LayerStack();
  render(
    <HolderProvider scope={scope}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  // The button sits in a dialog, so the toast has to be visible while another layer is open.
  void layers.dialog(() => <CopyButton />, { label: '提示' });
  await page.getByRole('button', { name: 'copy' }).click();
  await expect.element(page.getByText(told)).toBeVisible();
  expect(write).toHaveBeenCalledWith('10001');
  layers.release();
  scope.release();
});
