import type { ComponentChildren } from 'preact';
import { formatMinutesSeconds } from '#core/time_formats.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { Text } from '#ui_kit/text/text.tsx';
import './clip_row.css';

interface ClipRowProps {
  picture: ComponentChildren;
  title: string;
  seconds: number;
  /** A note at the bottom, beside the duration or at the other side. */
  note?: { text: string; color: string; align?: 'right' };
  /** Controls at the right end. */
  children?: ComponentChildren;
}

/** A row with a clip's cover, title and duration. */
export function ClipRow({ picture, title, seconds, note, children }: ClipRowProps) {
  return (
    <div class="clip-row">
      <div class="picture">{picture}</div>
      <div class="words">
        <div class="title">
          <Text size="body" weight={600} lines={2} lineHeight={1.4}>
            {title}
          </Text>
        </div>
        <Text size="small" color={colors.faintText}>
          {formatMinutesSeconds(seconds * 1000)}
        </Text>
        {note && (
          <Text size="compact" color={note.color} lines={2} align={note.align}>
            {note.text}
          </Text>
        )}
      </div>
      {children}
    </div>
  );
}
