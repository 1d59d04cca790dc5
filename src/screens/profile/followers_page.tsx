/*
 * Lists the latest followers, with buttons to block each and, where allowed, to follow them.
 * Followers owns the list and the id of the one expanded block button; the page turns taps into
 * calls on it and shows the outcome as a toast. The total in the title comes from the account and
 * not from the list, which is capped, so the two can differ. Each row reads its person through
 * Relations when it renders, so it goes by the current follow state.
 */
import { useMemo } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { Relations } from '#account/people/relations.ts';
import { fillText } from '#core/text_table.ts';
import { formatCompactCount } from '#core/time_formats.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { nameOf } from '#shared/people/name_of.ts';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { wordForGender } from '#shared/people/word_for_gender.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { Followers, MAX_FOLLOWERS } from './followers.ts';
import './followers_page.css';
import { PersonRow, RowButton } from './person_row.tsx';
import { texts } from './texts.ts';

/** The followers of the signed-in person. */
export function FollowersPage() {
  const gateway = useHolder(Gateway);
  const relations = useHolder(Relations);
  const account = useHolder(AccountStateStore);
  const navigation = useNavigation();
  const layers = useLayers();
  const run = useRunAction();
  const followers = useController(() => new Followers(gateway, relations, account));
  useFresh(account);
  // Zero while the account record is still missing, and then the title leaves the number out.
  const count = account.accountRecord.value?.followerCount ?? 0;

  // Depends on followers alone: the expanded id is read inside Follower, so a change of it needs
  // no new render function.
  const renderFollower = useMemo(() => {
    const blocked = ({ gender }: UserProfile) =>
      layers.toast(fillText(texts.blockedPerson, { person: wordForGender(gender) }));
    // The first tap on a person resolves to false and shows no toast. The second resolves to true
    // once the request has succeeded, and only then does the toast say who was blocked. The
    // person's id serves as the key of the action.
    const block = (person: UserProfile) =>
      run(
        () => followers.block(person),
        (done) => done && blocked(person),
        { overlay: false, key: person.id },
      );
    return (profile: UserProfile) => (
      <Follower profile={profile} followers={followers} onBlock={() => block(profile)} />
    );
  }, [followers]);

  // Scroll events do not bubble, so the wrapper listens in the capture phase to hear those of the
  // scroller inside it. Scrolling collapses the expanded button, and the next tap on it has to
  // start with the first step again. The footer appears only when the list has reached its cap.
  return (
    <PageFrame
      title={count > 0 ? `${texts.followers}（${formatCompactCount(count)}）` : texts.followers}
      scrolls={false}
      actions={
        <Pressable onPress={() => void navigation.push(RouteName.blockedUsers)} style={{ padding: '0 10px' }}>
          <Text size="body" weight={500} spacing={0.5}>
            {texts.blocked}
          </Text>
        </Pressable>
      }
    >
      <div style={{ height: '100%' }} onScrollCapture={() => followers.collapse()}>
        <RefreshList
          list={followers.list}
          keyOf={({ id }) => id}
          renderItem={renderFollower}
          empty={<EmptyStateView message={texts.noFollowers} />}
          footer={followers.capReached.value && fillText(texts.mostFollowers, { count: MAX_FOLLOWERS })}
        />
      </div>
    </PageFrame>
  );
}

interface FollowerProps {
  profile: UserProfile;
  /**
   * Shared by the rows. It holds a single expanded id, so expanding one person's button closes the
   * one that was open.
   */
  followers: Followers;
  /**
   * The promise must last as long as the action, because the block button shows its spinner until
   * it settles.
   */
  onBlock: () => Promise<unknown>;
}

function Follower({ profile: listed, followers, onBlock }: FollowerProps) {
  const setFollowed = useSetFollowed();
  // The listed copy may be out of date after a follow or unfollow, so the row is drawn from this
  // result and not from the argument.
  const profile = useHolder(Relations).current(listed);
  // A followed of null means no follow button. With false, the button appears unless the person is
  // masked; with true, it appears even then, and a press on it unfollows.
  const { id, followed } = profile;
  // A profile without the flag counts as not masked. The flag also removes the id line and is
  // passed to the row and the avatar, which have to hide the person as well.
  const masked = profile.masked ?? false;
  const layers = useLayers();
  return (
    <PersonRow
      profile={profile}
      height={72}
      masked={masked}
      avatar={<DecoratedAvatar profile={profile} size={48} masked={masked} />}
      // A masked person's page and id would reveal who they are.
      onPress={masked ? () => layers.toast(texts.maskedPerson) : undefined}
      below={
        !masked && (
          <div class="follower-id" style={{ fontFamily: figureFont }}>
            {fillText(sharedTexts.userId, { id })}
          </div>
        )
      }
    >
      <BlockButton profile={profile} open={followers.expanded.value === id} onPress={onBlock} />
      {/* The list of followed people names everybody. */}
      {followed !== null && (followed || !masked) && (
        <RowButton
          label={followed ? texts.mutual : texts.followPerson}
          name={fillText(followed ? texts.mutualNamed : texts.followNamed, { name: nameOf(profile) || id })}
          accent={followed}
          width={76}
          onPress={() => setFollowed(id, !followed)}
        />
      )}
    </PersonRow>
  );
}

/** The first press shows whom it blocks, the second one blocks. */
function BlockButton(props: { profile: UserProfile; open: boolean; onPress: () => Promise<unknown> }) {
  // The wait wrapper keeps busy true while the press is handled, and the spinner then takes the
  // place of the icon.
  const [busy, wait] = useBusy();
  const since = useSince(props.open); // a double tap does not block somebody before that can be read
  const { id, gender } = props.profile;
  // Falls back to the id when the name is empty, so that the button's accessible name still tells
  // the rows apart.
  const name = nameOf(props.profile) || id;
  // The words are in the row in both states, and the open class marks the expanded one. The
  // accessible name changes with it: it names the person while collapsed and is this label once
  // open.
  const label = fillText(texts.blockPerson, { person: wordForGender(gender) });
  return (
    <RowButton
      name={props.open ? label : fillText(texts.blockNamed, { name })}
      since={since}
      onPress={() => void wait(props.onPress)}
      label={
        <>
          {busy ? <Spinner size={16} /> : <Icon name="block" size={16} />}
          <span class={props.open ? 'follower-block open' : 'follower-block'}>
            <span>{label}</span>
          </span>
        </>
      }
    />
  );
}
