import { useEffect } from 'preact/hooks';
import { RouteName } from '#data/route_name.ts';
import { VoiceClips } from '#media/voice/voice_clips.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { useInSight } from '#ui_kit/frame/in_sight.tsx';
import { Box } from '#ui_kit/frame/layout.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { texts } from './texts.ts';
import { UserListRow } from './user_list_row.tsx';

/** The page of the first tab with people who take calls now. */
export function CalleeListPage() {
  const inSight = useInSight();
  const { entries } = useHolder(CallService);
  const clips = useHolder(VoiceClips);
  useEffect(() => inSight.subscribe((seen) => (seen ? undefined : clips.stop())), [inSight]);
  return (
    <Box height="100%" style={{ paddingTop: 'calc(var(--inset-top, 0px) + 56px)' }}>
      <RefreshList
        list={entries}
        keyOf={idOf}
        loadDistance={48 + screenMetrics.value.insets.bottom}
        renderItem={renderCallee}
        empty={<EmptyStateView message={texts.nobodyToCall} action={() => entries.refresh()} />}
      />
    </Box>
  );
}

const idOf = ({ id }: CallEntryRecord) => id;
const renderCallee = (entry: CallEntryRecord) => <Callee entry={entry} />;

function Callee({ entry }: { entry: CallEntryRecord }) {
  const navigation = useNavigation();
  const open = () => void navigation.push(RouteName.callRequest, { calleeId: entry.id, entry });
  return <UserListRow entry={entry} onPress={open} />;
}
