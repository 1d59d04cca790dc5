import { formatMinutesSeconds } from '#core/time_formats.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { CallResult } from '#realtime/calls/call_channel.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { LightButton } from './call_failure_page.tsx';
import './calls.css';
import './call_summary_page.css';
import { texts } from './texts.ts';

interface CallSummaryPageProps {
  callee: UserProfile;
  /** Null when the service has no result; undefined while it is loading. */
  result: CallResult | null | undefined;
  /** Whether the person has heard the other. A call of less than a second has the length 0, too. */
  connected: boolean;
  /** The person pays, and has too few coins for another minute. */
  coinsUsedUp: boolean;
  onClose: () => void;
}

/** Covers a call that has ended, with its duration. */
export function CallSummaryPage({ callee, result, connected, coinsUsedUp, onClose }: CallSummaryPageProps) {
  const masked = callee.masked === true;
  return (
    <div class="call-summary">
      <div class="callee">
        <DecoratedAvatar profile={callee} masked={masked} size={80} />
        <div class="name">
          <UserNameLine profile={callee} masked={masked} size="heading" color={colors.nameText} />
          <UserBadgeRow profile={callee} masked={masked} kinds={['gender']} />
        </div>
      </div>
      <div class="result">
        {result && (connected || result.durationSeconds > 0) ? (
          <>
            <div>
              {texts.lasted}
              <b>{formatMinutesSeconds(result.durationSeconds * 1000)}</b>
            </div>
            {coinsUsedUp ? texts.coinsUsedUp : texts.lastedNote}
          </>
        ) : (
          <Text size="large" weight={600} spacing={2} align="center">
            {result ? texts.notConnected : result === null ? texts.noResult : texts.ending}
          </Text>
        )}
      </div>
      <LightButton label={texts.close} onPress={onClose} />
    </div>
  );
}
