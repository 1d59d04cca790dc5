/*
 * Shows how a contest stands: the phase with its countdown, the score bar, and the top givers with
 * a button to help. Everything is read from the session's signals during the render, so a new
 * phase or score redraws it. Both exported components show nothing while there are no contest
 * hosts. The places of those hosts also determine how high the gift sheet opened from here may be.
 */
import { RoomOutcomeKind } from '#data/rooms/room_contest.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useHelpingGifts } from './contest_gift_sheet.tsx';
import { ContestGivers } from './contest_givers.tsx';
import { type RoomCallPhase, RoomSessionController } from './room_session_controller.ts';
import './contest_progress.css';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { useRules } from './contest_rules_panel.tsx';
import { useContestHosts } from './contest_stage.tsx';
import { HelpButton } from './help_button.tsx';
import { texts } from './texts.ts';

/** The current phase of the contest. A tap opens the rules that the hosts agreed on. */
export function ContestStep() {
  const { phase, score } = useHolder(RoomSessionController);
  const showRules = useRules(texts.rules);
  const hosts = useContestHosts();
  const { name, secondsLeft } = phase.value;
  if (!hosts || name === 'none') return null; // no contest at the moment
  // The seconds are tested against null, so a countdown at 0 is still shown, while a phase without
  // a time shows its name alone.
  return (
    <Pressable class="contest-step" onPress={showRules}>
      {describePhase(phase.value, score.value.outcome)}
      {secondsLeft !== null && (
        <b>
          {secondsLeft}
          {texts.seconds}
        </b>
      )}
    </Pressable>
  );
}

/**
 * A result takes precedence over the names of the later phases. The first two checks come before
 * it, so an outcome that is already set cannot show up in 'before' or 'first'.
 */
function describePhase({ name }: RoomCallPhase, outcome: RoomOutcomeKind | null): string {
  if (name === 'before') return texts.before;
  if (name === 'first') return texts.first;
  // An outcome named 'unknown' gives an empty text, which is falsy like a null outcome, so both
  // fall through to the phase. With 'won' during 'second', the result is shown instead of the
  // phase.
  const result = outcome && { won: texts.won, lost: texts.lost, draw: texts.draw, unknown: '' }[outcome.name];
  return result || (name === 'second' ? texts.second : texts.after);
}

/** The scores of a contest and its top givers, with a button to give a gift too. */
export function ContestScores() {
  const openGifts = useHelpingGifts();
  const { coveredBelow } = useHolder(RoomMediaController);
  const hosts = useContestHosts();
  if (!hosts) return null;
  // The space between the lower edge of the own picture and the part covered at the bottom: a
  // screen of 800 with 50 covered and a picture that ends at 420 leaves 330. A sheet of that
  // height keeps off the picture.
  const below = screenMetrics.value.height - coveredBelow.value - hosts.own.bottom;
  return (
    <div class="contest-scores">
      <ScoreBar />
      <Teams onCheer={() => openGifts(below)} />
    </div>
  );
}

/** The score bar of a contest. The loser's side turns grey. */
function ScoreBar() {
  const { tally, outcome } = useHolder(RoomSessionController).score.value;
  const { ownScore, peerScore } = tally;
  // Scores of 300 and 100 give 75, the own side's part in percent. Before the first gift both are
  // 0, and the division would yield NaN, so the bar is split in the middle.
  const share = ownScore + peerScore === 0 ? 50 : (100 * ownScore) / (ownScore + peerScore);
  // The outcome is the own host's: 'lost' marks the own bar, 'won' the other one, and a draw or
  // null neither.
  return (
    <div class="contest-score" style={{ '--share': `${share}%` }}>
      <i class={outcome === RoomOutcomeKind.lost ? 'own beaten' : 'own'} />
      <i class={outcome === RoomOutcomeKind.won ? 'peer beaten' : 'peer'} />
      <span class="before-flame">
        <span>
          {texts.own} <b>{ownScore}</b>
        </span>
        <Icon name="flame" size={20} filled color={colors.noticeText} />
      </span>
      <span>
        <b>{peerScore}</b> {texts.peer}
      </span>
    </div>
  );
}

/** The top givers of both hosts, and between them a button to give a gift too. */
function Teams({ onCheer }: { onCheer: () => void }) {
  // The givers come from the same tally as the scores in the bar, so the two change together.
  const { ownGivers, peerGivers } = useHolder(RoomSessionController).score.value.tally;
  return (
    <div class="contest-teams">
      <ContestGivers givers={ownGivers} />
      <ContestGivers givers={peerGivers} ofPeer />
      <HelpButton label={texts.cheer} word={texts.cheerShort} onPress={onCheer} />
    </div>
  );
}
