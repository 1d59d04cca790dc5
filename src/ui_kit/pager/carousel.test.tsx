import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '#testing/render.tsx';
import { Carousel } from './carousel.tsx';

const items = ['春', '夏', '秋', '冬'];
const renderItem = (item: string) => <b style={{ display: 'block', height: 40 }}>{item}</b>;
const carousel = (call?: { item: string }) => (
  <div style={{ display: 'flex', width: 100, height: 40 }}>
    <Carousel items={items} renderItem={renderItem} call={call} turns={false} />
  </div>
);

test('the carousel turns the shorter way round to a requested item', async () => {
  const view = render(carousel());
  const element = view.element().querySelector('.pager') as HTMLElement;
  const place = () => Math.round(element.scrollLeft / 100);
  await expect.poll(place).toBeGreaterThan(4);
  const from = place();
  render(carousel({ item: '冬' }));
  await expect.poll(place).toBe(from - 1);
  await expect.element(page.getByText('冬')).toBeInViewport();
});
