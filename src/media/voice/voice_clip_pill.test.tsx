/*
 * Checks that a voice clip button starts and stops its recording, and stays pressed when it is
 * rendered again with an equal but new clip object. A fake player notes each call in a list, while
 * `aria-pressed` shows what the button believes. Both renderings get the same `VoiceClips` from
 * one scope, so the playing clip outlives the second rendering.
 */
import { expect, test } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { VoiceClipPill } from './voice_clip_pill.tsx';
import { VoiceClips } from './voice_clips.ts';

test('a tap plays the recording, the next one stops it, also after the list was loaded again', async () => {
  const done: string[] = [];
  const player = {
    play: async () => void done.push('play'),
    pause: () => done.push('pause'),
    currentTime: 0,
    onended: null,
    error: null,
  };
  const holders = releaseAfterTest(new HolderScope()).lend(
    VoiceClips,
    releaseAfterTest(new VoiceClips(() => player)),
  );
  const layers = releaseAfterTest(new LayerStack());
  // Each call builds a new clip object with the same values, as a reloaded list would.
  const show = () =>
    render(
      <HolderProvider scope={holders}>
        <LayerHost layers={layers}>
          <VoiceClipPill clip={{ url: 'hello.mp3', seconds: 3 }} />
        </LayerHost>
      </HolderProvider>,
    );
  const button = show().getByRole('button');
  await button.click();
  await expect.element(button).toHaveAttribute('aria-pressed', 'true');
  show(); // the list was loaded again
  await expect.element(button).toHaveAttribute('aria-pressed', 'true');
  await button.click();
  await expect.element(button).toHaveAttribute('aria-pressed', 'false');
  // Had the second rendering taken the new object for another clip, the button would have been
  // released and the second click would have noted another 'play'.
  expect(done).toEqual(['play', 'pause']);
});
