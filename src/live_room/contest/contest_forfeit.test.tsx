/*
 * Renders the cover of both hosts over one lent score, taps the cover that shows, and checks
 * whether it goes away or asks for gifts. The score is a real signal in a plain object, so the
 * component runs its own logic while the session, the image store and the gift opener are reduced
 * to what it reads.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { RoomOutcomeKind } from '#data/rooms/room_contest.ts';
import { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { GiftOpener } from '../page/open_gifts.ts';
import { ContestForfeit } from './contest_forfeit.tsx';
import { RoomSessionController } from './room_session_controller.ts';
import { giftTexts as texts } from './texts.ts';

// The outcome is told from the own host's side, so 'lost' covers "own" and 'won' covers "peer".
// Needed is 2 in each row: 2 given leaves 0 missing and 1 given leaves 1. The last row has given
// none, yet its cover goes at once, because that side skips the count.
test.each([
  ['takes it off after enough gifts', 'own', 'lost', 2, false],
  ['asks for the missing gifts', 'own', 'lost', 1, true],
  ['takes it off the other host at once', 'peer', 'won', 0, false],
] as const)('a tap on the forfeit %s', async (_, side, outcome, given, stays) => {
  const open = vi.fn();
  const score = { outcome: RoomOutcomeKind[outcome], status: { id: 4, needed: 2, given } };
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomSessionController, { score: new ValueHolder(score) } as never)
    .lend(RemoteAssetStore, { baseUrl: async () => 'data:,' } as never)
    .lend(GiftOpener, { open });
  const picture = { '--picture': '280px' };
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <div class="own" style={picture}>
          <ContestForfeit />
        </div>
        <div class="peer" style={picture}>
          <ContestForfeit ofPeer />
        </div>
      </LayerHost>
    </HolderProvider>,
  );
  // A cover that was taken off stays in the document as inert, so the selector has to leave those
  // out. The class of the parent tells whose picture is covered.
  const covered = () =>
    [...view.element().querySelectorAll('.forfeit:not([inert])')].map((one) => one.parentElement?.className);
  expect(covered()).toEqual([side]);
  await view.getByRole('button', { name: texts.takeOff }).click();
  // The cover and the gift opener are checked as a pair: a cover that stays must have opened the
  // gifts once, and one that goes must not have opened them.
  await expect.poll(() => [covered(), open.mock.calls.length]).toEqual(stays ? [[side], 1] : [[], 0]);
});
