/*
 * Renders a row for each of the three states of `followed` and checks that the follow button
 * appears for false alone, since null means not known. Where it appears, pressing it must hand
 * over the profile itself.
 */
import { expect, test, vi } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/user_profile.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '../use_holder.tsx';
import { UserSummaryRow } from './user_summary_row.tsx';

test.each([
  ['not followed', false, 1],
  ['followed', true, 0],
  ['not known', null, 0],
])('offers to follow only those who are known not to be followed: %s', async (_, followed, buttons) => {
  const profile = newUserProfile({ id: '7', displayName: '小雨', followed });
  const onFollow = vi.fn();
  // Lends a stand-alone store whose catalogue is null, a value that findAvatarDecoration accepts.
  const holders = releaseAfterTest(new HolderScope()).lend(MaterialCatalogStore, {
    catalogue: new ValueHolder(null),
  } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <UserSummaryRow profile={profile} onFollow={onFollow} />
    </HolderProvider>,
  );
  const found = view.getByRole('button', { name: '关注' });
  expect(found.elements()).toHaveLength(buttons);
  // The other cases have no button to press.
  if (buttons === 0) return;
  await found.click();
  expect(onFollow).toHaveBeenCalledWith(profile);
});
