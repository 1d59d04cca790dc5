/*
 * Checks when the row offers its follow button and that an earned colour reaches the rendered
 * name. Each test lends the stores as partial objects cast with `as never`, so the compiler does
 * not notice when a component starts to need another field of them.
 */
import { expect, test, vi } from 'vitest';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { UserSummaryRow } from './user_summary_row.tsx';

test.each([
  ['not followed', '7', false, 1],
  ['followed', '7', true, 0],
  ['not known', '7', null, 0],
  ['oneself', '1', false, 0],
])(
  'shows the follow button only for people known not to be followed: %s',
  async (_, id, followed, buttons) => {
    const profile = newUserProfile({ id, displayName: '小雨', followed });
    const onFollow = vi.fn();
    const holders = releaseAfterTest(new HolderScope())
      .lend(AccountStateStore, { userId: '1' } as never)
      .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never);
    const view = render(
      <HolderProvider scope={holders}>
        <UserSummaryRow profile={profile} onFollow={onFollow} />
      </HolderProvider>,
    );
    // The locator is evaluated only by `elements()`, which gives an empty list when nothing
    // matches, so a count of 0 can be checked like a count of 1.
    const found = view.getByRole('button', { name: '关注' });
    expect(found.elements()).toHaveLength(buttons);
    if (buttons === 0) return;
    await found.click();
    expect(onFollow).toHaveBeenCalledWith(profile);
  },
);

test('shows the name in the person’s earned colour', () => {
  const decoration = { id: 5, colors: ['#ff8800'], animated: false, imageUrls: null };
  // `CurrentUserStore` is needed here because a decoration id makes `UserName` render
  // `DecoratedName`, which looks up id 5 in `decorationsById`.
  const holders = releaseAfterTest(new HolderScope())
    .lend(AccountStateStore, { userId: '1' } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
    .lend(CurrentUserStore, { decorationsById: new ValueHolder(new Map([[5, decoration]])) } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <UserSummaryRow
        profile={newUserProfile({ id: '7', displayName: '小雨', nameDecorationId: 5 })}
        onFollow={() => {}}
      />
    </HolderProvider>,
  );
  // Computed styles report colours as decimal `rgb`, so `#ff8800` is expected as 255, 136, 0.
  expect(getComputedStyle(view.getByText('小雨').element()).backgroundImage).toContain('rgb(255, 136, 0)');
});
