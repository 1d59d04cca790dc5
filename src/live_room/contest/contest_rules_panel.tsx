import { useEffect, useState } from 'preact/hooks';
import type { RulesSection } from '#data/rooms/room_contest.ts';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center, Column } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { RoomSessionController } from './room_session_controller.ts';

/** The rules of the running contest, or the rules with the given id. */
export function ContestRulesPanel({ id }: { id?: number }) {
  const session = useHolder(RoomSessionController);
  const [rules, show] = useState<readonly RulesSection[] | Error>();
  useEffect(() => void session.fetchRoomListCached(id).then(show, show), [session, id]);
  return (
    <Column
      gap={14}
      width={Math.min(300, computeDialogWidth())}
      padding={24}
      background={colors.card}
      radius={20}
      style={{ maxHeight: '60cqh', overflow: 'auto' }}
    >
      {rules === undefined && (
        <Center height={120}>
          <Spinner />
        </Center>
      )}
      {rules instanceof Error && <Text align="center">{failureText(rules)}</Text>}
      {Array.isArray(rules) &&
        rules.map(({ title, lines }: RulesSection) => (
          <div key={title}>
            <Text size="medium" weight={600} lineHeight={2}>
              {title}
            </Text>
            {lines.map((line) => (
              <Text key={line} size="compact" color={colors.greyText} lineHeight={1.6}>
                {line}
              </Text>
            ))}
          </div>
        ))}
    </Column>
  );
}
