/*
 * Shows a call between two hosts as one strip: the room's own host and score on the left, the
 * other host and score on the right, and between them the name and how the call stands.
 * RoomSessionController supplies the other host, the phase and the score, and describePhase turns
 * phase and outcome into words.
 */
import { fillText } from '#core/text_table.ts';
import { formatSecondsAsClock } from '#core/time_formats.ts';
import type { RoomOutcomeKind } from '#data/room_call.ts';
import { figureFont } from '#ui_kit/figures.ts';
import { Row } from '#ui_kit/layout.tsx';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { Text } from '#ui_kit/text.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { nameOf } from './room_line_view.tsx';
import { type RoomCallPhase, RoomSessionController } from './room_session_controller.ts';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';

/** How the host's call with another host goes; nothing while there is none. */
export function RoomCallStrip() {
  const { host } = useHolder(RoomStateHolder);
  const { peer, phase, score } = useHolder(RoomSessionController);
  // The other host can be missing while a phase is already set. Everything below needs a peer, so
  // the strip waits for both.
  if (phase.value.name === 'none' || !peer.value) return null;
  const { tally, outcome } = score.value;
  return (
    <Row
      gap={8}
      height={44}
      margin={[6, 12]}
      padding={[0, 8]}
      radius={22}
      background="linear-gradient(90deg, #b3264b, #5a2a86 50%, #2459b8)"
    >
      <UserAvatarView profile={host.value} size={28} />
      <Score value={tally.ownScore} />
      <Text size={12} grow={1} align="center" lines={1}>
        {fillText(texts.callWith, { name: nameOf(peer.value) })} {describePhase(phase.value, outcome)}
      </Text>
      <Score value={tally.peerScore} />
      <UserAvatarView profile={peer.value} size={28} />
    </Row>
  );
}

const Score = ({ value }: { value: number }) => (
  <Text size={18} weight={700} style={{ fontFamily: figureFont }}>
    {value}
  </Text>
);

function describePhase({ name, secondsLeft }: RoomCallPhase, outcome: RoomOutcomeKind | null): string {
  // Null without an outcome and empty for an unknown one. Both are falsy, so the texts below fall
  // back to the one for the phase.
  const result =
    outcome && { won: texts.callWon, lost: texts.callLost, draw: texts.callDraw, unknown: '' }[outcome.name];
  if (name === 'before') return texts.callBefore;
  if (name === 'after') return result || texts.callAfter;
  // Only phases with a clock get here; a missing time counts as 0. The first phase shows the time
  // alone, even if there is an outcome. A later one puts the result before it, so a lost call
  // reads callLost and then the time, and an undecided one callSecond and the time.
  const time = formatSecondsAsClock(secondsLeft ?? 0);
  return name === 'first' ? time : `${result || texts.callSecond} ${time}`;
}
