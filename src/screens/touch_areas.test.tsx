/*
 * Checks in a real layout that a tap on a control reaches that control and not a neighbour whose
 * touch area overlaps it. Each test draws its content through place() and then asks
 * findStolenTaps() for conflicts. Two cases expect none, and a last test builds a conflict on
 * purpose to prove that the search can find one.
 */
import type { ComponentChildren } from 'preact';
import { expect, test } from 'vitest';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { viewDataOf } from '#data/people/profile_details.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { Platform } from '#platform/platform.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { findStolenTaps } from '#testing/stolen_taps.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { ProfileIdentityBlock } from './profile/profile_header.tsx';
import { SignInAgreement } from './sign_in/sign_in_agreement.ts';
import { TermsAgreementLine } from './sign_in/terms_agreement_line.tsx';

/**
 * Draws the content with a fresh scope and layer stack, so no consent or open layer carries over
 * between tests. Empty objects suffice for holders that are looked up but not used while drawing.
 * AppConfig is absent because TermsAgreementLine resolves it only when a link is tapped.
 */
function place(content: ComponentChildren) {
  const holders = releaseAfterTest(new HolderScope())
    .lend(Platform, { clipboard: {} } as never)
    .lend(Navigation, {} as never)
    .lend(LinkOpener, {} as never)
    .lend(RemovableListState, {} as never)
    .lend(SignInAgreement, new SignInAgreement())
    .lend(CurrentUserStore, { profile: new ValueHolder(null) } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never);
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={new LayerStack()}>{content}</LayerHost>
    </HolderProvider>,
  );
}

const profile = newUserProfile({ id: '7', aliasId: '807', displayName: '小雨', hostLevel: 1 });
const state = { own: true, userId: '7', viewData: viewDataOf(profile), sections: [], underReview: false };

// Each case passes a function, so its elements are created inside the test that draws them.
test.each<[string, () => ComponentChildren]>([
  ['the pencil above the ID', () => <ProfileIdentityBlock state={state} />],
  ['two documents on two lines', () => <TermsAgreementLine />],
])('a tap reaches the control under the finger: %s', (_, content) => {
  // The narrow box makes the agreement text wrap, which brings the two links above each other,
  // where their touch areas can meet.
  place(<div style={{ width: 225, padding: 40 }}>{content()}</div>);
  // Guards against an empty success: with fewer than two pressable controls there is no neighbour
  // to take a tap, and the next check would pass without testing anything.
  expect(document.querySelectorAll('.pressable').length).toBeGreaterThan(1);
  expect(findStolenTaps()).toEqual([]);
});

// Two buttons only 20 pixels high stand directly below each other, too close for enlarged touch
// areas. Without this test, a search that always returned an empty list would let the cases above
// pass.
test('detects a tap that goes to a neighbour', () => {
  place(
    <div style={{ padding: 40 }}>
      <Pressable style={{ width: 60, height: 20 }}>上</Pressable>
      <Pressable style={{ width: 60, height: 20 }}>下</Pressable>
    </div>,
  );
  // The control that loses the tap is named first, then the one that gets it. Here the lower
  // button comes later in the document and wins the overlap.
  expect(findStolenTaps()).toEqual(['上: taken by 下']);
});
