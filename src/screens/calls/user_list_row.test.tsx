import { expect, test, vi } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { VoiceClips } from '#media/voice/voice_clips.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { UserListRow } from './user_list_row.tsx';

test.each([null, '刚刚好'])(
  'a tap just below the recording plays it and does not open the person (text: %s)',
  (signature) => {
    const holders = releaseAfterTest(new HolderScope())
      .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
      .lend(VoiceClips, { playing: new ValueHolder(null) } as never);
    const owner = newUserProfile({ id: '7', displayName: '阿灯', signature });
    const entry = {
      id: 7,
      owner,
      isLive: false,
      voiceClip: { url: 'hello.mp3', seconds: 3 },
    } as CallEntryRecord;
    const view = render(
      <HolderProvider scope={holders}>
        <LayerHost layers={releaseAfterTest(new LayerStack())}>
          <UserListRow entry={entry} onPress={vi.fn()} />
        </LayerHost>
      </HolderProvider>,
    );
    const recording = view.getByRole('button', { name: /3/ }).element();
    const { left, bottom } = recording.getBoundingClientRect();
    expect(document.elementFromPoint(left + 20, bottom + 10)).toBe(recording);
  },
);
