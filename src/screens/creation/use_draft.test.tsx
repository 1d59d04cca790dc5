/*
 * Checks in a rendered page when a draft outlives the end of a session. Each case writes into a
 * form, ends the session with or without closing the page first, and then opens the same form
 * again to see what its field holds.
 */
import { expect, test } from 'vitest';
import { Drafts } from '#account/drafts.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { TextField } from '#ui_kit/text/text_field.tsx';
import { useDraft } from './use_draft.ts';

/**
 * Both openings use the place `poem`, so the second finds the first one's text if that draft still
 * exists, and an empty holder otherwise.
 */
function Form() {
  const { content } = useDraft('poem', () => new ValueHolder(''));
  return <TextField label="诗" hint="" value={content} />;
}

test.each([
  ['the session ends: it is there again', false, '床前明月光'],
  ['they close the page, and the session ends before it has gone: it does not come back', true, ''],
])('what a person writes when %s', async (_, closes, left) => {
  const endedBecause = new ValueHolder<string | null>(null);
  const { session } = new FakeSession('lily');
  const holders = releaseAfterTest(new HolderScope()).lend(Drafts, new Drafts({ session, endedBecause }));
  const layers = releaseAfterTest(new LayerStack());
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  // This finds the field anew at each use, so it can be made before the form is shown and also
  // serves the second form.
  const field = view.getByRole('textbox');
  void layers.push(() => <Form />);
  await field.fill('床前明月光');
  if (closes) layers.back();
  endedBecause.value = '在别处登录了';
  layers.reset();
  // The first form must be out of the document, or the last check could read its field instead.
  await expect.poll(() => document.querySelector('input')).toBeNull();
  endedBecause.value = null;
  void layers.push(() => <Form />);
  await expect.element(field).toHaveValue(left);
});
