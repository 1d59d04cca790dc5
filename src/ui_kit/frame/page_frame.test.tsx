import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { LayerHost } from '../layers/layer_host.tsx';
import { LayerStack } from '../layers/layer_stack.ts';
import { PageFrame } from './page_frame.tsx';

test('every page but the first has a back button', async () => {
  const layers = new LayerStack();
  layers.reset(() => <PageFrame title="首页" />);
  const view = render(<LayerHost layers={layers} />);
  await expect.element(view.getByRole('heading', { name: '首页' })).toBeVisible();
  expect(view.getByRole('button', { name: '返回' }).query()).toBeNull();
  const closed = layers.push(() => <PageFrame title="设置" />);
  await view.getByRole('button', { name: '返回' }).click();
  expect(await closed).toBeUndefined();
  await expect.element(view.getByText('设置')).not.toBeInTheDocument();
  layers.reset(() => <PageFrame title="新首页" />);
  await expect.element(view.getByText('新首页')).toBeInTheDocument();
  expect(view.getByText('首页', { exact: true }).query()).not.toBeNull(); // still leaving
  expect(view.element().querySelector('[aria-label="返回"]')).toBeNull();
  layers.release();
});

test('the title is centred whatever stands beside it, and moves aside only when it is long', () => {
  const view = render(
    <PageFrame
      title="一个非常非常非常非常非常非常非常非常长的标题"
      actions={<button type="button">保存</button>}
    />,
  );
  const place = (element: Element) => element.getBoundingClientRect();
  const title = place(view.getByRole('heading').element());
  const action = place(view.getByRole('button').element());
  expect(title.right).toBeLessThanOrEqual(action.left);
  expect(action.right).toBeLessThanOrEqual(428);
  render(<PageFrame title="设置" actions={<button type="button">保存</button>} />);
  const short = place(view.getByRole('heading').element());
  expect((short.left + short.right) / 2).toBeCloseTo(214, 0);
});

test('screen readers announce a page’s title, and the window shows it', async () => {
  const application = document.title;
  const layers = new LayerStack();
  layers.reset(() => <PageFrame title="首页" />);
  const view = render(<LayerHost layers={layers} />);
  await expect.poll(() => document.title).toBe(`首页 · ${application}`);
  const settings = layers.open('page', () => <PageFrame title="设置" />);
  await expect.element(view.getByRole('group', { name: '设置' })).toHaveFocus();
  expect(document.title).toBe(`设置 · ${application}`);
  settings.close();
  await expect.element(view.getByRole('group', { name: '首页' })).toHaveFocus();
  expect(document.title).toBe(`首页 · ${application}`);
});
