/*
 * Renders the same givers for both hosts and compares the seats by their place on the screen, then
 * checks that a masked giver stays unknown.
 */
import { expect, test } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { texts } from '#shared/texts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { ContestGivers } from './contest_givers.tsx';

test('the top givers of both hosts meet in the middle, and some hide who they are', () => {
  const givers = [
    newUserProfile({ id: '8', displayName: '阿树', avatarUrl: 'data:,8', masked: true }),
    newUserProfile({ id: '9', displayName: '小满', avatarUrl: 'data:,9' }),
  ];
  const view = render(
    <HolderProvider scope={releaseAfterTest(new HolderScope())}>
      <ContestGivers givers={givers} />
      <ContestGivers givers={givers} ofPeer />
    </HolderProvider>,
  ).element();
  // Sorted by their left edge, because both teams have the same order in the document and the
  // mirroring shows up in the layout alone. Free seats hold no button, so two of the four remain.
  const [own, peer] = [...view.querySelectorAll('.contest-givers')].map((team) =>
    [...team.querySelectorAll('button')]
      .sort((one, other) => one.getBoundingClientRect().left - other.getBoundingClientRect().left)
      .map((seat) => seat.ariaLabel),
  );
  // The first giver is rightmost in the own team and leftmost in the other.
  expect([own, peer]).toEqual([
    ['小满', texts.maskedName],
    [texts.maskedName, '小满'],
  ]);
  // The picture would give a masked person away even with the name hidden.
  expect([...view.querySelectorAll('img')].map(({ src }) => src)).not.toContain('data:,8');
});
