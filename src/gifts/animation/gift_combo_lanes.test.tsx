/*
 * Renders the lanes with fixed slots in a real layout and checks what depends on it: position,
 * touches, width and height. The duration of the count is tested as a plain function.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { render } from '#testing/render.tsx';
import { GiftComboLanes, rollMsOf } from './gift_combo_lanes.tsx';
import type { GiftComboItem } from './gift_combo_slots.ts';

const item = (name: string, count: number, price = 1) => ({
  sender: newUserProfile({ id: name, displayName: name }),
  gift: { id: 7, name: '玫瑰', pictureUrl: '', price },
  count,
});

/** Banners that stay, however slow the machine is. */
const lasting = (...items: GiftComboItem[]) => ({
  slots: items.map((item) => new ValueHolder({ item, shownCount: item.count, phase: 'shown' as const })),
});

test.each([
  [30, 80, 600],
  [200, 100, 2000],
  [1000, 2, 2000],
])('%i gifts of %i coins each count up in %i ms', (count, price, ms) => {
  // 30 gifts give 300 ms, raised to the minimum of 600; 200 give 2000. 1000 would give 10,000 but
  // are cut to 2000, which is the display time of 3200 less 1200.
  expect(rollMsOf(item('a', count, price))).toBe(ms);
});

test('the first banner is below the second; a tap on a sender opens them, and touches beside the banners pass through', async () => {
  const combos = lasting(item('小雨', 3), item('阿青', 1));
  const onUserTap = vi.fn();
  const behind = vi.fn();
  const view = render(
    <div style={{ position: 'relative' }}>
      <button type="button" style={{ position: 'absolute', inset: 0 }} onClick={behind} aria-label="后面" />
      <GiftComboLanes combos={combos} onUserTap={onUserTap} />
    </div>,
  );
  const name = (text: string) => view.getByText(text, { exact: true });
  await expect.element(name('阿青')).toBeVisible();
  const [first, second] = ['小雨', '阿青'].map((text) => name(text).element().getBoundingClientRect().top);
  // `top` grows downwards, so a positive difference means that the first banner is the lower one,
  // by 72 pixels.
  expect(Math.round(first! - second!)).toBe(72);
  await expect.element(view.getByText('×3')).toBeVisible();
  await name('小雨').click();
  expect(onUserTap).toHaveBeenCalledWith(expect.objectContaining({ id: '小雨' }));
  await view.getByRole('button', { name: '后面' }).click({ position: { x: 400, y: 100 } });
  // Once in total, so the earlier tap on the name did not reach the button behind.
  expect(behind).toHaveBeenCalledOnce();
});

test('with a long name, the gift and its count stay visible on a small phone', async () => {
  const name = '这个名字长得不得了一行都放不下';
  // A count of 9 is still shown without animation, and a price of 20,000 selects the largest
  // figures, which leaves the name the least space.
  const view = render(
    <div style={{ position: 'relative', containerType: 'inline-size', width: 320 }}>
      <GiftComboLanes combos={lasting(item(name, 9, 20_000))} />
    </div>,
  );
  const boxOf = (text: string) => view.getByText(text, { exact: true }).element().getBoundingClientRect();
  await expect.element(view.getByText('×9')).toBeVisible();
  // The banner may still be moving in, and the right edges below mean something only once it is in
  // place.
  await expect.poll(() => boxOf(name).left).toBeGreaterThan(0);
  expect(boxOf('×9').right).toBeLessThan(320);
  expect(boxOf(name).right).toBeLessThan(boxOf('×9').left);
});

test('a banner for which there is no space cannot be reached with the keyboard', async () => {
  const combos = lasting(item('小雨', 3), item('阿青', 1));
  const view = render(<GiftComboLanes combos={combos} onUserTap={() => {}} />);
  const lanes = document.querySelector<HTMLElement>('.gift-lanes')!;
  // An element hidden by `visibility` takes no focus, so this check stands for being reachable by
  // keyboard.
  const reached = () =>
    ['小雨', '阿青'].filter((name) =>
      view.getByText(name, { exact: true }).element().checkVisibility({ visibilityProperty: true }),
    );
  // Each banner needs 72 pixels of height: 144 fit both, 72 only the first, 0 none.
  for (const [height, expected] of [
    ['144px', ['小雨', '阿青']],
    ['72px', ['小雨']],
    ['0px', []],
  ] as const) {
    lanes.style.height = height;
    await expect.poll(reached).toEqual(expected);
  }
});
