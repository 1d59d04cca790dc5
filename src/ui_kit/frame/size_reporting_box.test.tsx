import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { SizeReportingBox } from './size_reporting_box.tsx';

test('reports after each layout whether the size has changed', async () => {
  const told: boolean[] = [];
  const box = (height: number) => (
    <SizeReportingBox onLayout={(changed) => told.push(changed)}>
      <div data-testid="child" style={{ height }} />
    </SizeReportingBox>
  );
  const view = render(box(10));
  render(box(10));
  render(box(20));
  expect(told).toEqual([true, false, true]);
  (view.getByTestId('child').element() as HTMLElement).style.height = '30px';
  await expect.poll(() => told).toEqual([true, false, true, true]);
});
