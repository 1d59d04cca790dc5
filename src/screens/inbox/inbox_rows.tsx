/*
 * Draws the two kinds of inbox row, a sender of notices and a conversation, through one shared
 * layout, `Said`. Each row turns its data into a name, a time, a preview line and an unread count,
 * and `Said` decides which of these take up space. Conversation times are formatted when the row
 * is drawn, while notice times sit in a component that redraws itself on a timer.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { formatElapsedTime, formatRelativeTime } from '#core/time_formats.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { InboxEntry } from '#data/chat/inbox_entry.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { UserName } from '#shared/people/user_name_line.tsx';
import { Badge } from '#ui_kit/controls/badge.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './inbox_rows.css';
import { conversationPreviewText, inboxEntryPreviewText, isLatestUndelivered } from './previews.ts';
import { texts } from './texts.ts';

/** The row of a sender of notices. */
export function InboxEntryRow({ entry, onPress }: { entry: InboxEntry; onPress: () => void }) {
  const { iconUrl, title, time, unreadCount } = entry;
  return (
    <Pressable class="inbox-row" onPress={onPress}>
      <RemoteImage src={iconUrl} width={48} height={48} radius="50%" />
      <Said
        who={title}
        when={time !== null && <ElapsedTime time={time} />}
        latest={inboxEntryPreviewText(entry)}
        unreadCount={unreadCount}
      />
    </Pressable>
  );
}

interface ConversationRowViewProps {
  conversation: ConversationRow;
  /** The other person; undefined until their profile has loaded. */
  peer: UserProfile | undefined;
  /** Whether the conversation is opening or open. */
  open: boolean;
  onPress: () => void;
}

export function ConversationRowView({ conversation, peer, open, onPress }: ConversationRowViewProps) {
  // `latestTime` is in seconds and the formatter gets milliseconds, so 1,700,000,000 becomes
  // 1,700,000,000,000. The test is for null rather than falsiness, since `false` renders nothing
  // but a time of 0 would render as a number. Without a peer, a placeholder stands for the face
  // and the name stays empty, while the preview and the count still show.
  const { latestTime, unreadCount } = conversation;
  return (
    <Pressable class={open ? 'inbox-row conversation open' : 'inbox-row conversation'} onPress={onPress}>
      {/* A badge's number beside the face would look like a count of unread messages. */}
      {peer ? <DecoratedAvatar profile={peer} size={48} badges={false} /> : <div class="nobody" />}
      <Said
        who={peer && <UserName profile={peer} />}
        when={latestTime !== null && formatRelativeTime(latestTime * 1000)}
        latest={conversationPreviewText(conversation)}
        undelivered={isLatestUndelivered(conversation)}
        unreadCount={unreadCount}
      />
    </Pressable>
  );
}

interface SaidProps {
  who: ComponentChildren;
  when: ComponentChildren;
  latest: string;
  /**
   * Left out for notice entries, which then show no such mark.
   */
  undelivered?: boolean;
  unreadCount: number;
}

/**
 * The second line is dropped only when there is neither a preview nor an unread message; a count
 * of 2 with an empty preview still gets its badge. The image role and label are spread in for
 * counts above zero, as spreading `false` adds no attributes, so a count of 0 isn't announced.
 */
function Said({ who, when, latest, undelivered, unreadCount }: SaidProps) {
  return (
    <div class="said">
      <div>
        <div class="who">{who}</div>
        <div class="when">{when}</div>
      </div>
      {(latest !== '' || unreadCount > 0) && (
        <div>
          <div class="latest">
            {undelivered && <span class="undelivered">{texts.undelivered}</span>}
            {latest}
          </div>
          <div
            {...(unreadCount > 0 && {
              role: 'img',
              'aria-label': fillText(texts.unread, { count: unreadCount }),
            })}
          >
            <Switcher show={unreadCount} how="scale">
              <Badge count={unreadCount} />
            </Switcher>
          </div>
        </div>
      )}
    </div>
  );
}

/**
 * Half a minute between redraws, so a shown time lags the clock by about that much at most while
 * timers run normally.
 */
const STEP_MS = 30_000;

/**
 * The state is a counter whose value is never read; changing it forces a redraw, and the redraw
 * asks the clock for the current server time again.
 */
function ElapsedTime({ time }: { time: number }) {
  const clock = useHolder(NtpTimeService);
  const [, draw] = useState(0);
  useEffect(() => {
    // The updater form matters because this closure lives as long as the component. Adding to a
    // captured count would set 1 every time, and the redraws would stop after the first.
    const timer = setInterval(() => draw((count) => count + 1), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return <>{formatElapsedTime(time, clock.currentServerTime())}</>;
}
