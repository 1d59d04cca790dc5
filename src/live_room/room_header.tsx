/*
 * Draws the top of a room: the host with the audience count and a follow button, the figures for
 * what was given, and the notices with the wished gifts. The three exported views read
 * RoomStateHolder directly and take no props, so each can be placed on its own. They hold no
 * state, and each part whose data has not arrived is left out or blank.
 */
import { Relations } from '#account/relations.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import { figureFont } from '#ui_kit/figures.ts';
import { Column, Row } from '#ui_kit/layout.tsx';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useRunAction } from '#ui_kit/run_action.ts';
import { Text } from '#ui_kit/text.tsx';
import { colors, textStyles } from '#ui_kit/theme.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';

/**
 * Shared by the host's pill, the figures and the wishes, so that they look alike over whatever is
 * behind them.
 */
const glass = 'rgb(20 18 24 / 45%)';

/** Whose room it is, how many are there, and a button to follow the host. */
export function RoomHostPill() {
  const { host, roomId, worker } = useHolder(RoomStateHolder);
  const relations = useHolder(Relations);
  const run = useRunAction();
  // The follow button appears only when followed is exactly false. While it is not known whether
  // the person follows the host, there is no button. Pressing it changes nothing here; the button
  // goes once the host's profile says otherwise.
  const { id, displayName, followed } = host.value;
  // Undefined until the first figures are there, which is not the same as an audience of 0: a 0 is
  // shown as a number, undefined as a blank.
  const count = worker.figures.value?.audienceCount;
  return (
    <Row gap={8} height={40} padding={[0, 4]} background={glass} radius={20}>
      <UserAvatarView profile={host.value} size={32} />
      <Column style={{ minWidth: 60, maxWidth: 130 }}>
        <Text size={13} weight={500} lines={1}>
          {displayName}
        </Text>
        <Text size={11} color={colors.greyText} lines={1}>
          {count === undefined ? ' ' : fillText(texts.audience, { count: formatLargeCount(count) })}
        </Text>
      </Column>
      {followed === false && (
        <Pressable
          onPress={() => run(() => relations.followUser(id, roomId), undefined, { overlay: false })}
          style={{ flex: 'none', padding: '0 12px', height: 28, borderRadius: 14, background: colors.accent }}
        >
          <Text size={13} weight={600}>
            {texts.follow}
          </Text>
        </Pressable>
      )}
    </Row>
  );
}

/** What has been given so far, and what the host hopes for. */
export function RoomFiguresRow() {
  // Heat and goal come from different sources and appear independently, so the row may hold both,
  // one or neither. The goal reads as what was reached, a slash, and what is hoped for.
  const { worker, goal } = useHolder(RoomStateHolder);
  const figures = worker.figures.value;
  const hope = goal.value;
  return (
    <Row gap={8} height={28} padding={[0, 12]}>
      {figures && <Figure label={texts.heat} value={formatLargeCount(figures.heat)} />}
      {hope && (
        <Figure
          label={texts.goal}
          value={`${formatLargeCount(hope.reached)}/${formatLargeCount(hope.goal)}`}
        />
      )}
    </Row>
  );
}

/** The room's name, what the host asks of those who come, and the gifts that would please them. */
export function RoomNotices() {
  // Without details both lists fall back to empty ones, and only an empty column is drawn. Notices
  // are keyed by id but wishes by name, so the names in one list of wishes have to differ.
  const { notices = [], wishes = [] } = useHolder(RoomStateHolder).detail.value ?? {};
  return (
    <Column gap={2} padding={[6, 14]}>
      {notices.map(({ id, title, text }) => (
        <div key={id}>
          <Text as="h2" {...textStyles.title}>
            {title}
          </Text>
          <Text size={13} color={colors.greyText} lineHeight={1.4}>
            {text}
          </Text>
        </div>
      ))}
      {wishes.length > 0 && (
        <Row gap={8} wrap margin={[4, 0]}>
          {wishes.map(({ name, iconUrl, count }) => (
            <Row key={name} gap={4} height={28} padding={[0, 10, 0, 6]} background={glass} radius={14}>
              <RemoteImage src={iconUrl} width={22} height={22} fit="contain" instead="" />
              <Text size={12}>{fillText(texts.wish, { name, count })}</Text>
            </Row>
          ))}
        </Row>
      )}
    </Column>
  );
}

/**
 * The value comes as finished text, so that a single number and a pair such as reached and goal
 * can share the same look.
 */
function Figure({ label, value }: { label: string; value: string }) {
  return (
    <Row gap={5} height={24} padding={[0, 10]} background={glass} radius={12}>
      <Text size={12} color={colors.greyText}>
        {label}
      </Text>
      <Text size={14} weight={600} style={{ fontFamily: figureFont }}>
        {value}
      </Text>
    </Row>
  );
}
