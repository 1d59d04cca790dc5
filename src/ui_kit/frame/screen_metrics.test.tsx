import { expect, test } from 'vitest';
import {
  cappedScreenWidth,
  computeDialogWidth,
  headerBarHeight,
  openScreen,
  scaleByShorterSide,
  scaleToDesignWidth,
  screenMetrics,
} from './screen_metrics.ts';

/** The computed lengths on a screen of the given size. */
function on<T>(width: number, height: number, insetTop: number, read: () => T): T {
  const element = document.createElement('div');
  document.body.append(element);
  element.style.cssText = `width: ${width}px; height: ${height}px; --inset-top: ${insetTop}px`;
  const close = openScreen(element);
  try {
    return read();
  } finally {
    close();
    element.remove();
  }
}

test.each([
  ['the designed screen', 428, 926, 0, { capped: 428, banner: 119.68, of56: 56, header: 150, dialog: 385.2 }],
  [
    'a smaller phone',
    390,
    844,
    47,
    { capped: 390, banner: 108.53, of56: 51.03, header: 192.03, dialog: 351 },
  ],
  ['held sideways', 844, 390, 0, { capped: 520, banner: 146.67, of56: 51.03, header: 145.03, dialog: 468 }],
  ['a tablet', 800, 1000, 24, { capped: 520, banner: 146.67, of56: 104.67, header: 174, dialog: 468 }],
  [
    'a very narrow one',
    300,
    600,
    0,
    { capped: 300, banner: 82.13, of56: 39.25, header: 133.25, dialog: 260 },
  ],
  ['none yet', 0, 0, 0, { capped: 0, banner: -5.87, of56: 0, header: 94, dialog: 280 }],
])('lengths on %s', (_, width, height, insetTop, expected) => {
  const lengths = on(width, height, insetTop, () => ({
    capped: cappedScreenWidth(),
    banner: scaleToDesignWidth(),
    of56: scaleByShorterSide(56),
    header: headerBarHeight(),
    dialog: computeDialogWidth(),
  }));
  const rounded = Object.entries(lengths).map(([name, value]) => [name, Number(value.toFixed(2))]);
  expect(Object.fromEntries(rounded)).toEqual(expected);
});

test('the metrics follow the stage', async () => {
  const element = document.createElement('div');
  document.body.append(element);
  element.style.cssText = 'width: 400px; height: 700px';
  const close = openScreen(element);
  element.style.width = '360px';
  await expect.poll(() => screenMetrics.value.width).toBe(360);
  close();
  element.remove();
});

test('an opening keyboard does not hide the focused field', async () => {
  const element = document.createElement('div');
  document.body.append(element);
  element.style.cssText = 'position: fixed; inset: 0; height: 700px';
  element.innerHTML = `<div style="height: calc(100% - var(--keyboard)); overflow: auto">
    <div style="height: 800px"></div><input></div>`; // further down, as in a sheet that is still coming in
  const close = openScreen(element);
  const input = element.querySelector('input')!;
  input.focus({ preventScroll: true });
  const viewport = window.visualViewport!;
  for (const height of [400, 360]) {
    Object.defineProperty(viewport, 'height', { value: height, configurable: true });
    viewport.dispatchEvent(new Event('resize'));
    expect(input.getBoundingClientRect().bottom).toBeLessThanOrEqual(height);
  }
  Reflect.deleteProperty(viewport, 'height');
  close();
  element.remove();
});

test('a turned phone does not hide the focused field either, but whoever scrolls away from it may stay there', async () => {
  const element = document.createElement('div');
  document.body.append(element);
  element.style.cssText = 'position: fixed; inset: 0; margin: 0; height: 844px';
  element.innerHTML = `<div style="height: calc(100% - var(--keyboard)); overflow: auto">
    <div style="height: 400px"></div><input><div style="height: 400px"></div></div>`;
  const viewport = window.visualViewport!;
  const show = (sizes: { height?: number; offsetTop?: number }) => {
    for (const [name, value] of Object.entries(sizes)) {
      Object.defineProperty(viewport, name, { value, configurable: true });
    }
  };
  show({ height: 544 });
  const close = openScreen(element);
  const form = element.querySelector('div')!;
  const input = element.querySelector('input')!;
  input.focus({ preventScroll: true });
  show({ height: 226 });
  element.style.height = '390px';
  await expect.poll(() => input.getBoundingClientRect().bottom).toBeLessThanOrEqual(226);

  form.scrollTop = 0;
  for (const sizes of [{ offsetTop: 50 }, { offsetTop: 0 }, { height: 186 }, { height: 226 }]) {
    show(sizes); // a line of suggestions makes the keyboard higher
    viewport.dispatchEvent(new Event('height' in sizes ? 'resize' : 'scroll'));
  }
  expect([form.clientHeight, form.scrollTop]).toEqual([226, 0]);
  for (const name of ['height', 'offsetTop']) Reflect.deleteProperty(viewport, name);
  close();
  element.remove();
});
