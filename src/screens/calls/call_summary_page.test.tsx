import { signal } from '@preact/signals';
import { expect, test } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { CallSummaryPage } from './call_summary_page.tsx';
import { texts } from './texts.ts';

test.each([
  ['ended before the other person joined', false, 0, texts.notConnected],
  ['was shorter than a second', true, 0, texts.lasted],
  ['only the other person has heard', false, 5, texts.lasted],
])('the summary of a call that %s', async (_, connected, durationSeconds, expected) => {
  const catalogue = { catalogue: signal(null) } as never;
  const view = render(
    <HolderProvider scope={releaseAfterTest(new HolderScope()).lend(MaterialCatalogStore, catalogue)}>
      <CallSummaryPage
        callee={newUserProfile({ id: '7', masked: true })}
        result={{ durationSeconds }}
        connected={connected}
        coinsUsedUp={false}
        onClose={() => {}}
      />
    </HolderProvider>,
  );
  await expect.element(view.getByText(expected)).toBeVisible();
});
