import { expect, test, vi } from 'vitest';
import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { ProfileMenuConfig } from '#data/people/profile_menu.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { ProfileMenu } from './profile_menu.tsx';
import { texts } from './texts.ts';

const entry = (label: string, linkUrl: string | null) => ({ label, iconUrl: '', linkUrl });

test('a menu that could not be loaded says why; loaded, it lists the entries that have a web page', async () => {
  const menu = new ValueHolder<ProfileMenuConfig | null>(null);
  const failure = new ValueHolder<Error | null>(null);
  const refreshIfStale = vi.fn(async () => {});
  const open = vi.fn();
  const holders = releaseAfterTest(new HolderScope())
    .lend(ProfileMenuStore, { menu, failure, refreshIfStale } as never)
    .lend(LinkOpener, { open: (link: string) => open(link) } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <ProfileMenu />
    </HolderProvider>,
  );
  await expect.poll(() => refreshIfStale).toHaveBeenCalledOnce();
  failure.value = new Error('今天不行');
  await expect.element(view.getByText('今天不行')).toBeVisible();
  // The retry is the one button on the page at this point, so it needs no name; pressing it must
  // ask the store a second time.
  await view.getByRole('button').click();
  expect(refreshIfStale).toHaveBeenCalledTimes(2);
  // Of four entries only 会员 has a link that starts with "http". 订单 and 活动 have null and 旧 has
  // another scheme, so one button remains and the second section loses its heading too.
  menu.value = {
    services: [entry('会员', 'https://a.example/vip'), entry('订单', null), entry('旧', 'old://page')],
    more: [entry('活动', null)],
  };
  await view.getByRole('button', { name: '会员' }).click();
  expect(open).toHaveBeenCalledWith('https://a.example/vip');
  expect(view.getByRole('button').elements()).toHaveLength(1);
  expect(view.getByText(texts.more).elements()).toHaveLength(0);
});
