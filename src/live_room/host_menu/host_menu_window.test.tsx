/*
 * Drags the folded menu to the right edge, unfolds it there, and then narrows its area. It renders
 * the window with the style sheet of its surroundings, because the result depends on measured
 * sizes. The holders are replaced by plain objects with just the values that the window reads, so
 * the test folds and unfolds the menu by setting a value.
 */
import { expect, test } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import '../page/above_chat.css';
import { HostMenu } from './host_menu.ts';
import { HostMenuWindow } from './host_menu_window.tsx';
import { MenuEntryKind } from './menu_page.ts';

test('a menu at the edge unfolds inside the room, and its handle stays in place', async () => {
  const entries = ['唱首歌', '讲个故事'].map((name) => ({ id: null, name, kind: MenuEntryKind.material }));
  const folded = new ValueHolder(true);
  const page = new ValueHolder({ entries, wide: false, iconUrl: null });
  const holders = releaseAfterTest(new HolderScope())
    .lend(HostMenu, { visible: new ValueHolder(true), page, folded, place: new ValueHolder(null) } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <div class="above-chat" style={{ position: 'absolute', inset: 0 }}>
          <div class="upper">
            <HostMenuWindow />
          </div>
        </div>
      </LayerHost>
    </HolderProvider>,
  );
  const handle = view.getByRole('button', { name: '点单' });
  await expect.element(handle).toBeVisible();
  // The handle's right edge is the measure throughout: it must reach the room's edge, stay there
  // on unfolding, and follow when the area shrinks.
  const place = () => handle.element().getBoundingClientRect().right;
  const { x, y } = handle.element().getBoundingClientRect();
  // The pointer grips the handle 10 px inside its corner and goes to the last pixel of the window.
  // Without the limit the handle would stick out beyond the edge.
  await (await drag({ x: x + 10, y: y + 10 }, { x: innerWidth - 1, y: y + 200 })).lift();
  await expect.poll(place).toBeGreaterThan(innerWidth - 30);
  const before = place();

  // Unfolding needs more width than is left at the edge, so the box has to move to the left while
  // the handle moves back by the same amount within it.
  folded.value = false;
  await expect.element(view.getByRole('button', { name: '讲个故事' })).toBeVisible();
  const { right } = view.getByRole('button', { name: '讲个故事' }).element().getBoundingClientRect();
  expect(right).toBeLessThanOrEqual(innerWidth);
  expect(place()).toBe(before);

  const area = document.querySelector<HTMLElement>('.above-chat')!;
  // No drag or press happens here. Only the observer of the area's size can bring the handle back
  // in.
  area.style.right = '200px'; // the window has become narrower
  await expect.poll(place).toBeLessThanOrEqual(innerWidth - 200);
});
