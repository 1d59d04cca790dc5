import { expect, test, vi } from 'vitest';
import { render } from '#testing/render.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Carousel } from '#ui_kit/pager/carousel.tsx';
import './promo_card.css';

test('a tap that was meant for the card before gives nothing when another one has turned up', async () => {
  const give = vi.fn();
  const card = (name: string) => (
    <div class="promo-card">
      <Pressable class="foot" commits onPress={() => give(name)}>
        {name}
      </Pressable>
    </div>
  );
  const cards = (call?: { item: string }) => (
    <div style={{ display: 'flex', width: 120, height: 100 }}>
      <Carousel
        items={['送月饼', '送廊灯']}
        renderItem={card}
        keyOf={(name) => name}
        call={call}
        turns={false}
      />
    </div>
  );
  const view = render(cards());
  await view.getByRole('button', { name: '送月饼' }).click();
  render(cards({ item: '送廊灯' }));
  const next = view.getByRole('button', { name: '送廊灯' });
  await expect.element(next).toBeInTheDocument();
  const middle = () => {
    const { x, y, width, height } = next.element().getBoundingClientRect();
    return [x + width / 2, y + height / 2] as const;
  };
  while (Math.abs(middle()[0] - 60) > 5) await new Promise(requestAnimationFrame);
  expect(document.elementFromPoint(...middle())?.closest('button') ?? null).toBeNull();
  await next.click(); // once it takes touches
  await expect.poll(() => give.mock.calls).toEqual([['送月饼'], ['送廊灯']]);
});
