/*
 * Proves in a real browser layout that a tap meant for the write button does not follow somebody
 * again when the follow button has just grown into its place.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Relations } from '#account/people/relations.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { ProfileFollowBar } from './profile_follow_bar.tsx';
import { texts } from './texts.ts';

test('who unfollows somebody and taps to write to them does not follow them again', async () => {
  // Stands for the relation on the service. `Bar` reads it while drawing, so unfollowing changes
  // the layout as it would in the application.
  const followed = new ValueHolder(true);
  const followUser = vi.fn(async () => {});
  const removeRelation = async () => {
    followed.value = false;
  };
  const holders = releaseAfterTest(new HolderScope())
    .lend(Relations, { followUser, removeRelation } as never)
    .lend(Navigation, {} as never);
  const Bar = () => (
    <ProfileFollowBar profile={newUserProfile({ id: '7', aliasId: '807', followed: followed.value })} />
  );
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <Bar />
      </LayerHost>
    </HolderProvider>,
  );
  // Measured before the unfollowing, since the test must tap where the button used to be.
  const { left, top } = view.getByRole('button', { name: texts.write }).element().getBoundingClientRect();
  const tapToWrite = () =>
    userEvent.click(document.body, { position: { x: left + 20, y: top + 20 }, force: true });
  await view.getByRole('button', { name: texts.followedPerson }).click();
  // Waits out the double-tap time, so that what stops the next tap is the button's recent change
  // and not the guard against double taps.
  await delay(DOUBLE_TAP_MS);
  await tapToWrite(); // the other button has grown over it
  expect(followUser).not.toHaveBeenCalled();
  // Once the new layout has been visible for this long, the same tap counts as meant.
  await delay(SEEN_MS);
  await tapToWrite();
  expect(followUser).toHaveBeenCalledOnce();
});
