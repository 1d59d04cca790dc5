import { fillText } from '#core/text_table.ts';
import { formatSecondsAsClock } from '#core/time_formats.ts';
import type { RoomOutcomeKind } from '#data/room_call.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Row } from '#ui_kit/layout.tsx';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { headerBarHeight } from '#ui_kit/screen_metrics.ts';
import { Text } from '#ui_kit/text.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { nameOf } from '../chat/room_line_view.tsx';
import { type RoomCallPhase, RoomSessionController } from '../room_session_controller.ts';
import { RoomStateHolder } from '../room_state_holder.ts';
import { texts } from '../texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { CallRulesPanel } from './call_rules_panel.tsx';

/** How the host's call with another host goes, below both pictures; nothing while there is none. */
export function RoomCallStrip() {
  const { host } = useHolder(RoomStateHolder);
  const { hostRegion } = useHolder(RoomMediaController);
  const { peer, phase, score } = useHolder(RoomSessionController);
  const layers = useLayers();
  if (phase.value.name === 'none' || !peer.value) return null;
  const top = hostRegion.value ? hostRegion.value.bottom - 50 : headerBarHeight();
  return (
    <Row
      gap={8}
      height={44}
      style={{ position: 'absolute', top, right: 12, left: 12 }}
      padding={[0, 8]}
      radius={22}
      background="linear-gradient(90deg, #b3264b, #5a2a86 50%, #2459b8)"
    >
      <UserAvatarView profile={host.value} size={28} />
      <Pressable
        style={{ flex: '1 1 0%', minWidth: 0 }}
        onPress={() => void layers.dialog(() => <CallRulesPanel />, { label: texts.callRules })}
      >
        <Text size={12} align="center" lines={1}>
          {fillText(texts.callWith, { name: nameOf(peer.value) })}{' '}
          {describePhase(phase.value, score.value.outcome)}
        </Text>
      </Pressable>
      <UserAvatarView profile={peer.value} size={28} />
    </Row>
  );
}

function describePhase({ name, secondsLeft }: RoomCallPhase, outcome: RoomOutcomeKind | null): string {
  const result =
    outcome && { won: texts.callWon, lost: texts.callLost, draw: texts.callDraw, unknown: '' }[outcome.name];
  if (name === 'before') return texts.callBefore;
  if (name === 'after') return result || texts.callAfter;
  const time = formatSecondsAsClock(secondsLeft ?? 0);
  return name === 'first' ? time : `${result || texts.callSecond} ${time}`;
}
