/*
 * Runs the page of blocked people in a real layer against a fake service that keeps its own list,
 * to check paging while an unblock is still under way. The unblock answer is held back, the list
 * is scrolled past its first page, and only then does the service drop the person.
 */
import { expect, test } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/people/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { fillText } from '#core/text_table.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { profileWire } from '#data/people/wire.ts';
import { ask, Gateway } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { pageOf } from '#sandbox/gateway/answers.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { BlockedUsersPage } from './blocked_users_page.tsx';
import { texts } from './texts.ts';

test('nobody is missing when the list goes on before the service has released somebody', async () => {
  // Ids 1 to 70 make several pages of 20. Index 40 holds 41 now, but 42 once person 1 is gone, so
  // a page that starts there by the old count would skip 41.
  let blocked = Array.from({ length: 70 }, (_, at) => `${at + 1}`);
  const gateway = new FakeGateway({
    [wire.blockedPath]: ({ params }: { params: Record<string, number> }) => {
      const { items, next } = pageOf(blocked, params[pageWire.position]!, params[pageWire.size]!);
      return {
        [pageWire.next]: next,
        [pageWire.items]: items.map((id) => ({ [profileWire.userId]: id, [profileWire.displayName]: id })),
      };
    },
    [wire.unblockPath]: ({ params }: { params: Record<string, string> }) => {
      blocked = blocked.filter((id) => id !== params[wire.userId]);
      return null;
    },
  });
  // Sends a real request through the fake gateway, so that holding the path below delays the
  // promise the page waits for.
  const setUserRelation = (userId: string) =>
    ask(gateway, { path: wire.unblockPath, params: { [wire.userId]: userId, [wire.reason]: 0 } });
  const holders = releaseAfterTest(new HolderScope())
    .lend(Gateway, gateway)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
    .lend(Relations, { setUserRelation, current: (profile: unknown) => profile } as never);
  const layers = new LayerStack();
  void layers.push(() => <BlockedUsersPage />);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  const button = (id: string) =>
    view.getByRole('button', { name: fillText(texts.unblockNamed, { name: id }) });
  await expect.element(button('1')).toBeVisible();
  // The hold has to be in place before the click, or the request would be answered at once.
  const unblocked = gateway.hold(wire.unblockPath);
  await button('1').click();
  // The row goes while the request is still held, so the removal does not wait for the service.
  await expect.poll(() => button('1').query()).toBeNull();

  // The list keeps only the rows near the viewport in the document, so the names are gathered over
  // many scroll steps.
  const seen = new Set<string>();
  const scrollOn = () => {
    const list = view.element().querySelector('[data-virtuoso-scroller]')!;
    for (const row of list.querySelectorAll('.person-row .open')) seen.add(row.getAttribute('aria-label')!);
    list.scrollTop += 500;
    return seen.size;
  };
  // More than 30 names means that a second page was loaded while the service still counted person
  // 1.
  await expect.poll(scrollOn).toBeGreaterThan(30);
  unblocked.release();
  // All 70 but person 1, whose row was gone before the gathering began.
  await expect.poll(scrollOn).toBe(69);
  // Names equal ids here, so sorting them as numbers gives the order of the service's list.
  expect([...seen].toSorted((a, b) => Number(a) - Number(b))).toEqual(blocked);
});
