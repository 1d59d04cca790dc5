import { useRef } from 'preact/hooks';
import type { RoomId } from '#data/ids.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useUnasked } from '#ui_kit/layers/use_unasked.ts';
import { Text } from '#ui_kit/text/text.tsx';
import './room_prompt.css';
import { requestRoomToVisit } from './series_requests.ts';
import { texts } from './texts.ts';

/** Suggests a live room after many clips. */
export function RoomPrompt({ onClose }: { onClose: () => void }) {
  const gateway = useHolder(Gateway);
  const navigation = useNavigation();
  const layers = useLayers();
  const run = useRunAction();
  const prompt = useRef<HTMLDivElement>(null);
  useUnasked(prompt);
  const go = (roomId: RoomId | null) => {
    if (roomId === null) layers.toast(texts.noRoom);
    else void navigation.push(RouteName.liveRoom, { roomId });
    onClose();
  };
  return (
    <div ref={prompt} class="room-prompt">
      <Icon name="live" size={24} color={colors.accent} />
      <Column grow={1} gap={2}>
        <Text size="body" weight={600} color={colors.lightText} lines={1}>
          {texts.roomPrompt}
        </Text>
        <Text size="small" color={colors.greyText} lines={1}>
          {texts.roomPromptHint}
        </Text>
      </Column>
      <Pressable class="go" onPress={() => void run(() => requestRoomToVisit(gateway), go)}>
        {texts.goToRoom}
      </Pressable>
      <IconButton icon="close" size={16} label={texts.close} onPress={onClose} />
    </div>
  );
}
