/*
 * Renders the host's part of the header from `RoomStateHolder`: a picture and name that open the
 * profile, a line of changing facts, and a follow button. `HostFacts` joins the results of two
 * helpers into one list and picks an entry by a counter that a timer raises. A masked host gets
 * neither facts nor button, and a call leaves out the facts about the room.
 */
import { useComputed, useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { nameOf } from '#shared/people/name_of.ts';
import { useOpenProfile, useSetFollowed } from '#shared/people/use_people.ts';
import { ageInYears } from '#shared/people/user_badge_row.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Gap } from '#ui_kit/frame/layout.tsx';
import { scaleByShorterSide } from '#ui_kit/frame/screen_metrics.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { Text } from '#ui_kit/text/text.tsx';
import './room_host_header.css';
import type { RoomFigures } from '../connection/room_update.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

/**
 * How long a fact stays. A full round takes 12 seconds with the three facts of a call and 24 with
 * the six of a room.
 */
const FACT_MS = 4000;

interface RoomHostHeaderProps {
  /** A private call has no audience, so no audience figures. */
  isCall?: boolean;
}

/** The host's picture and name, changing facts about them, and a follow button. */
export function RoomHostHeader({ isCall = false }: RoomHostHeaderProps) {
  const openProfile = useOpenProfile();
  const { host, roomId } = useHolder(RoomStateHolder);
  const setFollowed = useSetFollowed();
  // While `followed` is null, a gap stands in for the button. Otherwise a tap asks for the
  // opposite of the value rendered here.
  const { id, displayName, followed } = host.value;
  const masked = host.value.masked === true;
  const height = Math.max(28, Math.min(46, scaleByShorterSide(46))); // at least as high as its texts
  // Lies between 18 and 36, as the height lies between 28 and 46. Half of it as the radius makes
  // the button's ends round.
  const inner = height - 10;
  return (
    <div class="room-host" style={{ height }}>
      <Pressable class="who" onPress={() => openProfile(host.peek())}>
        <DecoratedAvatar profile={host.value} size={inner} masked={masked} badges={false} />
        <span class="words">
          <Text size="body" weight={500} lines={1}>
            {nameOf({ displayName, masked })}
          </Text>
          {!masked && <HostFacts isCall={isCall} />}
        </span>
      </Pressable>
      {!masked && (
        <Switcher show={followed !== null} ms={250}>
          {followed === null ? (
            <Gap size={60} />
          ) : (
            <PrimaryButton
              label={followed ? texts.unfollow : texts.follow}
              width={50}
              height={inner}
              radius={inner / 2}
              labelStyle={{ size: 'body', spacing: 0 }}
              onPress={() => setFollowed(id, !followed, roomId)}
            />
          )}
        </Switcher>
      )}
    </div>
  );
}

/** Facts about the host, one at a time. */
function HostFacts({ isCall }: { isCall: boolean }) {
  const { host, worker } = useHolder(RoomStateHolder);
  const turns = useSignal(0);
  // The empty dependency list keeps one timer running until the component is unmounted; its
  // callback needs nothing from later renders.
  useEffect(() => {
    const timer = setInterval(() => turns.value++, FACT_MS);
    return () => clearInterval(timer);
  }, []);
  // Null entries keep their places, so the list has three entries in a call and six in a room. It
  // is never empty, which the modulo below relies on, and facts do not shift when figures arrive.
  const facts = useComputed(() => [
    ...personalFactsOf(host.value),
    ...(isCall ? [] : roomFactsOf(host.value, worker.figures.value)),
  ]);
  // The room's figures change every second, the shown fact rarely does.
  const at = useComputed(() => turns.value % facts.value.length);
  // A computed value notifies its readers only when its result differs, so new figures that leave
  // the shown text alone cause no render. At turn 7 of six facts, 7 % 6 = 1 picks the age.
  const fact = useComputed(() => facts.value[at.value]).value;
  return (
    <span class="facts">
      <Switcher show={at.value} how="up" ms={800} fills>
        <Text size="small" lines={1} style={fact ? undefined : { fontFamily: figureFont }}>
          {fact ?? fillText(texts.hostId, { id: host.value.id })}
        </Text>
      </Switcher>
    </span>
  );
}

/** Null stands for the host's id. */
function personalFactsOf({ birthday, signature }: UserProfile) {
  const age = ageInYears(birthday);
  // Line breaks become spaces because the fact has a single line. `||` also catches a signature
  // that is empty after trimming, which `??` would let through.
  return [
    null,
    age === null ? texts.ageHidden : fillText(texts.age, { age }),
    signature?.replaceAll('\n', ' ').trim() || texts.noSignature,
  ];
}

function roomFactsOf({ hostLevel }: UserProfile, figures: RoomFigures | null) {
  // Missing progress counts as -1, which leaves 101 and fails the range check below, so the entry
  // is null and the host's id is shown instead. A progress of 30 leaves 70, and 100 leaves 0,
  // which is still shown.
  const left = 100 - (figures?.hostProgress ?? -1);
  // A host without a level is heading for level 1, one at level 4 for level 5.
  const next = hostLevel === null ? texts.toFirstLevel : texts.toNextLevel;
  return [
    figures && fillText(texts.audience, { count: formatLargeCount(figures.audienceCount) }),
    figures && fillText(texts.received, { count: formatLargeCount(figures.heat) }),
    left >= 0 && left <= 100 ? fillText(next, { left, level: (hostLevel ?? 0) + 1 }) : null,
  ];
}
