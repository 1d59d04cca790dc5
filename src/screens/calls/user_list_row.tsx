import { VoiceClipPill } from '#media/voice/voice_clip_pill.tsx';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { LiveAvatar } from '#shared/people/live_avatar.tsx';
import { labelOf } from '#shared/people/name_of.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import './user_list_row.css';

const BADGES = ['gender'] as const;

interface UserListRowProps {
  entry: CallEntryRecord;
  onPress: () => void;
}

/** A person who takes calls. A tap opens their page, except on their voice clip. */
export function UserListRow({ entry: { owner, isLive, voiceClip }, onPress }: UserListRowProps) {
  const masked = owner.masked === true;
  // The text about themselves, or a room that is open at the same time, would reveal who they are.
  const { signature, location } = masked ? {} : owner;
  return (
    <div class="user-list-row">
      <Pressable class="open" label={labelOf(owner)} onPress={onPress} />
      <LiveAvatar profile={owner} masked={masked} size={80} live={isLive && !masked} />
      <div class="words">
        <div class="name">
          <UserNameLine profile={owner} masked={masked} size="medium" weight={500} />
          <UserBadgeRow profile={owner} kinds={BADGES} masked={masked} style={{ transform: 'scale(0.9)' }} />
        </div>
        {location && <div class="place">{location}</div>}
        {(voiceClip || signature) && (
          <div class="saying">
            {voiceClip && <VoiceClipPill clip={voiceClip} />}
            <span class="text">{signature && `「${signature}」`}</span>
          </div>
        )}
      </div>
      <Icon name="phone" size={24} color={colors.accent} />
      <Icon name="forward" size={14} color={colors.greyText} />
    </div>
  );
}
