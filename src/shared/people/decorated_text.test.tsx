/*
 * Checks in the browser how decorated text is coloured, animated and framed. The rendering tests
 * start from `look`, change the few fields they are about, and read computed styles, boxes or
 * class names from the page. Animation and picture loading settle after the first render, so those
 * checks poll until the expected state appears.
 */
import { expect, test, vi } from 'vitest';
import type { DecorationStyle } from '#data/people/current_user_profile.ts';
import left from '#sandbox/media/files/frames/lantern_left.webp?url';
import middle from '#sandbox/media/files/frames/lantern_middle.webp?url';
import right from '#sandbox/media/files/frames/lantern_right.webp?url';
import { render } from '#testing/render.tsx';
import { DecoratedText, parseHexColour } from './decorated_text.tsx';

const look = (other: Partial<DecorationStyle>): DecorationStyle => ({
  id: 1,
  colors: ['#ffc24f', '#ff7a45'],
  animated: false,
  imageUrls: null,
  leftInset: null,
  rightInset: null,
  ...other,
});

// Six digits get the opaque alpha `ff`. With eight, the leading pair is the alpha and moves to the
// end: `#80FFC24F` becomes `#ffc24f80`. Five or seven digits fit neither form.
test.each([
  ['#FFC24F', '#ffc24fff'],
  ['FFC24F', '#ffc24fff'],
  ['#80FFC24F', '#ffc24f80'],
  ['#FFC24', null],
  ['#FFC24F0', null],
  ['#GGC24F', null],
  ['red; background: url(x)', null],
])('reads the colour %s', (text, color) => {
  expect(parseHexColour(text)).toBe(color);
});

// The third case has one usable colour left once `x` is dropped, too few to flow but enough for a
// gradient. In the last case none is left, and the text stays plain.
test.each([
  ['two colours', look({}), true, 'none'],
  ['animated colours', look({ animated: true }), true, 'colors-flow'],
  ['one colour, which is not animated', look({ colors: ['#ffc24f', 'x'], animated: true }), true, 'none'],
  ['no valid colour', look({ colors: ['x'] }), false, 'none'],
])('colours a text with %s', (_, decoration, gradient, animation) => {
  const view = render(<DecoratedText decoration={decoration}>林晚晴</DecoratedText>);
  const words = view.getByText('林晚晴').element();
  // Moving colours are painted on `::before` and resting ones on the element itself, so the styles
  // are read from where this case paints.
  const { animationName, backgroundImage } = getComputedStyle(
    words,
    animation === 'none' ? null : '::before',
  );
  expect([backgroundImage.startsWith('linear-gradient'), animationName]).toEqual([gradient, animation]);
});

test('a browser that cannot cut a text out of moving colours shows them at rest', () => {
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  const view = render(<DecoratedText decoration={look({ animated: true })}>林晚晴</DecoratedText>);
  vi.restoreAllMocks();
  expect(view.getByText('林晚晴').element().className).toBe('colored-text');
});

// Only the inherited text colour differs between the cases. The closing bracket in the second
// shade matters: without it, `0 0 0 / 0` would also match the start of `0 0 0 / 0.35`.
test.each([
  ['darker on light ground', '#333', '0 0 0 / 0.35'],
  ['as they are on dark ground', '#eaeaeb', '0 0 0 / 0)'],
])('colours are %s', (_, color, shade) => {
  const view = render(
    <div style={{ color }}>
      <DecoratedText decoration={look({})}>林晚晴</DecoratedText>
    </div>,
  );
  expect(getComputedStyle(view.getByText('林晚晴').element()).backgroundImage).toContain(shade);
});

test('colours flow only while the text is in sight', async () => {
  const view = render(
    <div class="scroller" style={{ height: 100, overflow: 'auto' }}>
      <div style={{ height: 3000 }} />
      <DecoratedText decoration={look({ animated: true })}>林晚晴</DecoratedText>
    </div>,
  );
  const scroller = view.element().querySelector('.scroller')!;
  // `subtree` brings in the animations of pseudo-elements, where the colours move.
  const flow = () => scroller.querySelector('.flowing-text')!.getAnimations({ subtree: true })[0]!.playState;
  await expect.poll(flow).toBe('paused');
  scroller.scrollTop = 3000;
  await expect.poll(flow).toBe('running');
  scroller.scrollTop = 0;
  await expect.poll(flow).toBe('paused');
});

// Neighbouring emoji share one span, joined sequences included. The digit `7` stays outside,
// although Unicode counts digits as emoji characters.
test('emoji keep their own colours in a coloured text', () => {
  const view = render(<DecoratedText decoration={look({})}>小雨🌸👩‍🚀7号</DecoratedText>);
  const [emoji, ...others] = view.element().querySelectorAll('.emoji');
  expect([emoji?.textContent, others.length]).toEqual(['🌸👩‍🚀', 0]);
  expect(getComputedStyle(emoji!).webkitTextFillColor).toBe('rgb(255, 255, 255)');
});

test('a frame fits its text, and appears only once all its pictures have loaded', async () => {
  const set = [left, middle, right];
  const framed = (imageUrls: string[]) => look({ imageUrls, leftInset: 46, rightInset: 22 });
  // Just the first text may get a frame: the second has a picture that fails to load, and the
  // third has three pictures where a set needs six.
  const view = render(
    <div style={{ fontSize: 20 }}>
      <DecoratedText decoration={framed([...set, ...set])}>林晚晴</DecoratedText>
      <DecoratedText decoration={framed([left, middle, 'gone.webp', ...set])}>周屿</DecoratedText>
      <DecoratedText decoration={framed(set)}>苏小满</DecoratedText>
    </div>,
  );
  const frames = () => [...view.element().querySelectorAll('.framed-text')];
  await expect.poll(frames).toHaveLength(1);
  const [frame] = frames();
  expect(frame!.textContent).toBe('林晚晴');
  await vi.waitFor(() => {
    // Three characters of 20 px make 60. The insets were drawn for a height of 61.5 and shrink
    // with the frame: 68 * 39.6 / 61.5 is about 43.8, so the width is about 103.8.
    const { width, height } = frame!.getBoundingClientRect();
    expect(height).toBeCloseTo(39.6, 0);
    expect(width).toBeCloseTo(60 + ((46 + 22) * 39.6) / 61.5, 0);
  });
});

test('a name that is too long for its place stays between the ends of its frame', async () => {
  const pictures = [left, middle, right, left, middle, right];
  const view = render(
    <div style={{ width: 150, fontSize: 20 }}>
      <DecoratedText decoration={look({ imageUrls: pictures, leftInset: 46, rightInset: 22 })}>
        提着灯笼在桥上等雨停的人
      </DecoratedText>
    </div>,
  );
  const edges = (selector: string) => {
    const { left, right } = view.element().querySelector(selector)!.getBoundingClientRect();
    return [left, right].map(Math.round);
  };
  await expect.poll(() => view.element().querySelectorAll('.framed-text')).toHaveLength(1);
  const [start, end] = edges('.framed-text') as [number, number];
  // The insets of 46 and 22 scale to 29.6 and 14.2, which round to 30 and 14.
  expect([end - start, edges('.words')]).toEqual([150, [start + 30, end - 14]]);
});

test('a frame is never narrower than its two ends', async () => {
  const pictures = [left, middle, right, left, middle, right];
  const view = render(<DecoratedText decoration={look({ imageUrls: pictures })}>雨</DecoratedText>);
  const width = (selector: string) =>
    view.element().querySelector(selector)?.getBoundingClientRect().width ?? 0;
  await expect.poll(() => width('.framed-text')).toBeGreaterThan(0);
  const ends = width('img:first-child') + width('img:last-child');
  // Pictures without a width would let the last comparison pass for nothing, so their size is
  // checked first.
  expect(ends).toBeGreaterThan(30);
  expect(width('.framed-text')).toBeGreaterThanOrEqual(ends - 2);
});
