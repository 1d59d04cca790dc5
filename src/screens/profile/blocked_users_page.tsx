/*
 * Lists blocked people page by page and lets each be unblocked from their row. A press goes to the
 * function from useRelease, which starts the request, takes the row out of the PagedList without
 * waiting, and undoes that with a toast if the request fails.
 */
import { useMemo } from 'preact/hooks';
import { Relations } from '#account/people/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { PagedList } from '#core/paged_list.ts';
import { fillText } from '#core/text_table.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/people/user_profile.ts';
import { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { PersonRow, RowButton } from './person_row.tsx';
import { texts } from './texts.ts';

const BADGES = ['gender', 'label'] as const;
const PAGE_SIZE = 20;

/** The people whom the signed-in person has blocked, with a button to unblock each. */
export function BlockedUsersPage() {
  const gateway = useHolder(Gateway);
  const release = useRelease();
  const list = useController(
    () =>
      new PagedList<UserProfile>({
        // The list supplies the position and the abort signal for each page; path, size and reader
        // stay the same.
        load: (position, signal) => {
          const page = { path: wire.blockedPath, size: PAGE_SIZE, readItem: readUserProfileFromMap };
          return requestPageWithSize(gateway, { ...page, position, signal });
        },
        keyOf: ({ id }) => id,
      }),
  );
  // Rows keep the same render function as long as the list is the same, so a new render of the
  // page does not hand the list a new one.
  const renderPerson = useMemo(
    () => (profile: UserProfile) => (
      <PersonRow
        profile={profile}
        height={100}
        avatar={<DecoratedAvatar profile={profile} size={64} />}
        below={<UserBadgeRow profile={profile} kinds={BADGES} />}
      >
        <RowButton
          label={texts.unblock}
          light
          name={fillText(texts.unblockNamed, { name: profile.displayName ?? profile.id })}
          onPress={() => release(list, profile)}
        />
      </PersonRow>
    ),
    [list],
  );
  return (
    <PageFrame title={texts.blocked} scrolls={false}>
      <RefreshList
        list={list}
        keyOf={({ id }) => id}
        renderItem={renderPerson}
        empty={<EmptyStateView message={texts.nobodyBlocked} />}
      />
    </PageFrame>
  );
}

/** Removes the row at once, and puts it back in its place if the service refuses. */
function useRelease() {
  const relations = useHolder(Relations);
  const layers = useLayers();
  return (list: PagedList<UserProfile>, profile: UserProfile) => {
    // Must be read before the row is removed. The peek takes the value without subscribing to it.
    const at = list.state.peek().items.indexOf(profile);
    const others = (people: readonly UserProfile[]) => people.filter(({ id }) => id !== profile.id);
    const request = relations.setUserRelation(profile.id, false);
    // The list gets the pending request with the change, because the service may still count this
    // person in its pages until the request settles.
    list.change(others, request);
    // With c taken from a, b, c, d at index 2, inserting at 2 into a, b, d restores the order. The
    // person is filtered out once more first, so that a reload which already brought them back
    // does not leave two rows with one key.
    request.catch((error) => {
      list.change((people) => others(people).toSpliced(at, 0, profile));
      layers.toast(failureText(error));
    });
  };
}
