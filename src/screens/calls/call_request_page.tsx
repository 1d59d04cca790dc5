import { useState } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import type { ChatId } from '#data/ids.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { NestedPageSheet } from '#screens/inbox/nested_page_sheet.tsx';
import { useTopUp } from '#shared/coins/top_up.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { useOpenLink } from '#shared/links/open_link.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { nameOf } from '#shared/people/name_of.ts';
import { ProfileCard } from '#shared/people/profile_card.tsx';
import { useAskForCall } from '#shared/people/use_ask_for_call.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { openWebSheet } from '#shared/web_page/web_sheet.tsx';
import type { TrackRun } from '#telemetry/track_run.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LoadingView } from '#ui_kit/feedback/loading_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors, shade } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { Callee } from './callee.ts';
import { CalleePresentation } from './callee_presentation.tsx';
import './calls.css';
import './call_request_page.css';
import { PendingRequestOverlay } from './pending_request_overlay.tsx';
import { texts } from './texts.ts';

interface CallRequestPageProps {
  calleeId: number;
  /** The person's entry in the list. Without it, it is loaded from the service. */
  entry?: CallEntryRecord;
}

/** A full-screen page about a person who takes calls, with the button to call them. */
export function CallRequestPage({ calleeId, entry: known }: CallRequestPageProps) {
  const gateway = useHolder(Gateway);
  const callee = useController(() => new Callee(gateway, calleeId, known ?? null));
  const [run, setRun] = useState<TrackRun<'call'> | null>(null);
  const navigation = useNavigation();
  const topUp = useTopUp();
  const askForCall = useAskForCall();
  const [withVideo, setWithVideo] = useState(true);
  const entry = callee.entry.value;
  const since = useSince(entry?.price);
  usePageTitle(entry && nameOf(entry.owner));
  if (!entry) {
    const error = callee.error.value;
    return (
      <PageFrame transparent>
        <LoadingView
          loading={error === null}
          message={failureText(error)}
          onRetry={async () => callee.load()}
        />
      </PageFrame>
    );
  }
  const show = (changed: CallEntryRecord) => callee.show(changed);
  const begin = (begun: TrackRun<'call'>, present: CallEntryRecord) => {
    show(present);
    setRun(begun);
  };
  const start = () => askForCall({ id: entry.id, price: entry.price }, { begin, onNewPrice: show });
  const close = () => {
    setRun(null);
    callee.load();
  };
  const answered = (runKey: string) => {
    // Load the price again: picking up a call is free, but the next call is not.
    void navigation.push(RouteName.call, { callId: entry.id, entry, runKey }).then(() => callee.load());
    setRun(null);
  };
  return (
    <div class={run ? 'call-request asking' : 'call-request'}>
      <CalleePresentation entry={entry} />
      <PageFrame transparent>
        <CalleeHeader entry={entry} />
      </PageFrame>
      <footer>
        <NoticePill />
        <PrimaryButton commits since={since} onPress={start} radius={26} width="100%">
          <span class="start">
            <Icon name="phone" size={20} filled />
            <Text size="title" weight={600} spacing={0.5}>
              {texts.startCall}
            </Text>
            <Text size="small" weight={500}>
              {entry.price > 0 && <b>{entry.price}</b>}
              {entry.price > 0 ? texts.perMinute : texts.free}
            </Text>
          </span>
        </PrimaryButton>
        <Pressable class="option" pressed={withVideo} onPress={() => setWithVideo(!withVideo)}>
          <Icon name={withVideo ? 'video' : 'videoOff'} size={17} />
          {texts.withVideo}
        </Pressable>
        <Text size="small" color={colors.greyText} align="center">
          {entry.price > 0 ? texts.requestHint : texts.freeHint}
        </Text>
      </footer>
      {run && (
        <PendingRequestOverlay
          key={run.key}
          entry={entry}
          withVideo={withVideo}
          run={run}
          onAnswered={() => answered(run.key)}
          onClose={close}
          onTopUp={(coins) => {
            topUp.open(coins);
            setRun(null);
          }}
          onPickCallee={(other) => {
            setRun(null);
            callee.show(other);
          }}
        />
      )}
    </div>
  );
}

/** A note to read before a call. Opens the page with details, if there is one. */
function NoticePill() {
  const notice = useHolder(CurrentUserStore).profile.value?.callNotice;
  const outside = useHolder(ExternalLinks);
  const openLink = useOpenLink();
  const layers = useLayers();
  if (!notice) return null;
  const { text, linkUrl } = notice;
  if (!outside.accepts(linkUrl)) return <span class="notice">{text}</span>;
  const onLink = (link: string) => {
    layers.popRouteWithResult();
    openLink(link);
  };
  const open = () => void openWebSheet(layers, { address: new URL(linkUrl), share: 0.64, onLink });
  return (
    <Pressable class="notice" onPress={open}>
      {text}
      <Icon name="forward" size={11} />
    </Pressable>
  );
}

function CalleeHeader({ entry: { owner, caption } }: { entry: CallEntryRecord }) {
  const openProfile = useOpenProfile();
  const layers = useLayers();
  const masked = owner.masked === true;
  const openMessages = (peerId: ChatId | null) =>
    void layers.sheet(
      () => (
        <div class="call-messages">
          <NestedPageSheet peerId={peerId} />
        </div>
      ),
      { barrier: shade(20), label: texts.messages },
    );
  const openCard = () =>
    void layers.sheet(
      (card) => (
        <ProfileCard
          profile={owner}
          masked={masked}
          onChat={({ aliasId }) => {
            card.close();
            openMessages(aliasId);
          }}
          onProfile={(profile) => {
            card.close();
            openProfile(profile);
          }}
        />
      ),
      { barrier: shade(20), label: texts.calleeCard },
    );
  return (
    <Pressable class="callee-header" onPress={openCard}>
      <UserAvatarView profile={owner} masked={masked} size={44} />
      <span class="words">
        <span class="name">
          <UserNameLine profile={owner} masked={masked} size="medium" weight={500} color={colors.nameText} />
          <UserBadgeRow profile={owner} masked={masked} oneLine />
        </span>
        {caption && !masked && (
          <Text size="small" color={colors.greyText} lines={1}>
            {caption}
          </Text>
        )}
      </span>
    </Pressable>
  );
}
