import { isTooFewCoins } from '#account/coins/too_few_coins.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { labelOf } from '#shared/people/name_of.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { LanternArt, NobodyArt } from '#ui_kit/pictures/illustration.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './call_failure_page.css';
import { texts } from './texts.ts';

interface CallFailurePageProps {
  calleeId: number;
  failure: unknown;
  onLeave: () => void;
  /** Opens the page to buy coins. Given when the person has too few. */
  onTopUp?: () => void;
  /** Called with the person to call instead. */
  onPickCallee?: (entry: CallEntryRecord) => void;
}

const MAX_OFFERED = 3;

/** Says why a call failed, and offers other people to call. */
export function CallFailurePage({ calleeId, failure, onLeave, ...actions }: CallFailurePageProps) {
  const poor = isTooFewCoins(failure);
  return (
    <div class="call-failure">
      <LanternArt />
      <Text size="large" weight={600} spacing={2} align="center">
        {failureText(failure)}
      </Text>
      {!poor && actions.onPickCallee && <OtherCallees calleeId={calleeId} onPick={actions.onPickCallee} />}
      <div class="choices">
        {poor && actions.onTopUp && (
          <PrimaryButton label={texts.topUp} onPress={actions.onTopUp} radius={26} />
        )}
        <LightButton label={texts.leave} onPress={onLeave} />
      </div>
    </div>
  );
}

export function LightButton({ label, onPress }: { label: string; onPress: () => void }) {
  const labelStyle = { size: 'title', weight: 600, color: colors.darkText, spacing: 0.6 } as const;
  return (
    <PrimaryButton
      label={label}
      onPress={onPress}
      color={colors.nameText}
      radius={26}
      labelStyle={labelStyle}
    />
  );
}

function OtherCallees({ calleeId, onPick }: { calleeId: number; onPick: (entry: CallEntryRecord) => void }) {
  const { entries } = useHolder(CallService);
  useFresh(entries);
  const offered = entries.state.value.items
    .filter(({ id }) => id >= 0 && id !== calleeId)
    .slice(-MAX_OFFERED);
  const since = useSince(offered.map(({ id }) => id).join());
  if (offered.length === 0) return null;
  return (
    <div class="other-callees">
      <div class="label">{texts.callOthers}</div>
      <div class="tiles">
        {offered.map((entry) => (
          <CalleeTile key={entry.id} owner={entry.owner} since={since} onPress={() => onPick(entry)} />
        ))}
      </div>
    </div>
  );
}

interface CalleeTileProps {
  owner: UserProfile;
  /** When the tiles have moved. */
  since: number | undefined;
  onPress: () => void;
}

function CalleeTile({ owner, since, onPress }: CalleeTileProps) {
  return (
    <Pressable label={labelOf(owner)} since={since} onPress={onPress}>
      <RemoteImage src={owner.masked ? null : owner.avatarUrl} ratio={1} radius={8} instead={<NobodyArt />} />
    </Pressable>
  );
}
