/*
 * Mounts the card twice within one holder scope and counts the requests, which shows that the
 * finds outlive the card.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { BoxFinds } from './box_finds.ts';
import { RankingCard } from './ranking_card.tsx';

test('the finds load when the card is first seen, and are still there when it comes round again', async () => {
  const boxFinds = vi.fn(async () => [{ finder: '林晚晴', thing: '金币', count: 8 }]);
  const holders = releaseAfterTest(new HolderScope()).provide(
    BoxFinds,
    () => new BoxFinds({ boxFinds }, '7'),
  );
  const card = (
    <HolderProvider scope={holders}>
      <RankingCard />
    </HolderProvider>
  );
  const first = render(card);
  await expect.element(first.getByText('林晚晴')).toBeVisible();
  // Unmounts the card; the scope, and with it `BoxFinds`, stays.
  render(null);
  // Checked without waiting: the row must be there from the first render.
  expect(render(card).getByText('林晚晴').elements()).toHaveLength(1);
  expect(boxFinds).toHaveBeenCalledTimes(1);
});
