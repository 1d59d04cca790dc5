/*
 * Measures a moving text in a real layout, against the numbers that `ScrollingText` calculates.
 * `show` renders a text in a box of fixed width and returns its line together with `place`, which
 * reads the line's current edges. The tests wait for an animation or a callback before they
 * measure, since movement begins some time after rendering.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from '#testing/render.tsx';
import { ScrollingText, type ScrollingTextProps } from './scrolling_text.tsx';

const WIDTH = 200;

function show(
  props: Omit<ScrollingTextProps, 'children' | 'gap'>,
  text = '灯会今晚八点开始，'.repeat(5),
  width = WIDTH,
) {
  const view = render(
    <div style={{ width }}>
      <ScrollingText key={text} gap={20} {...props}>
        {text}
      </ScrollingText>
    </div>,
  );
  const line = view.element().querySelector<HTMLElement>('.scrolling-text > div')!;
  /** Where in the box it begins and ends. */
  const place = () => {
    const left = line.parentElement!.getBoundingClientRect().left;
    const { left: from, right: to } = line.getBoundingClientRect();
    return [from - left, to - left].map(Math.round);
  };
  return { line, place };
}

test('a notice scrolls in from the right until its end is visible, pauses, and reports its end once', async () => {
  const onDone = vi.fn();
  const { line, place } = show({
    speed: 2000,
    startAt: Number.POSITIVE_INFINITY,
    passes: 1,
    slowDownMs: 100,
    pauseMs: 300,
    onDone,
  });
  await expect.poll(() => line.getAnimations().length).toBe(1);
  const [movement] = line.getAnimations();
  // Held at time 0, the line stands at its first keyframe: an infinite `startAt` is capped to the
  // box's width, 200.
  movement!.pause();
  movement!.currentTime = 0;
  expect(place()[0]).toBe(WIDTH);
  movement!.play();
  await movement!.finished;
  // A pass moves the line by its own width plus the gap, so from 200 its right edge ends at 200 -
  // 20 = 180.
  expect(place()[1]).toBe(WIDTH - 20);
  expect(onDone).not.toHaveBeenCalled();
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
});

test('an endless text repeats, unless it fits', async () => {
  const { line, place } = show({ speed: 4000, startAt: 50 });
  await expect.poll(() => line.classList.contains('again')).toBe(true);
  // Stops the movement, so that edges measured one after another belong to the same moment.
  for (const movement of line.getAnimations()) movement.pause();
  const [from, to] = place();
  const [last, next] = ['.last', '.next'].map((copy) => line.querySelector(copy)!.getBoundingClientRect());
  const left = line.parentElement!.getBoundingClientRect().left;
  expect(Math.round(from! - (last!.right - left))).toBe(20);
  expect(Math.round(next!.left - left - to!)).toBe(20);

  const short = show({ speed: 4000 }, '灯会');
  // That nothing moves cannot be polled for, so this allows time in which a wrong movement would
  // show.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(short.place()[0]).toBe(0);
});

test('with reduced motion, a notice also ends where it has no space', async () => {
  const media = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  onTestFinished(() => media.mockRestore());
  const onDone = vi.fn();
  // With a width of 0, `leaf` divides by 1 instead; an infinite number of steps would be no valid
  // easing.
  show({ speed: 10_000, passes: 1, onDone }, undefined, 0);
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
});
