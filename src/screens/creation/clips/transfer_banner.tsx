/*
 * Shows a pressable line with the number of clips on their way, or, once at least one has stopped,
 * the number of stopped ones in the accent colour. With no transfers it renders nothing.
 */
import { fillText } from '#core/text_table.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Spacer } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';
import './transfer_banner.css';

/** The number of clips that are uploading or have stopped; hidden when there are none. */
export function TransferBanner({ transfers, onPress }: { transfers: TransferManager; onPress: () => void }) {
  const count = transfers.count.value;
  // A task's status is null until it fails. Stopped clips take precedence: with three transfers of
  // which one has stopped, the banner speaks of the one, not the three.
  const stopped = transfers.tasks.value.filter(({ status }) => status.value !== null).length;
  if (count < 1) return null;
  return (
    <Pressable class="transfer-banner" onPress={onPress}>
      <Icon name="upload" size={14} color={colors.greyText} />
      {stopped > 0 ? (
        <Text size="compact" color={colors.accent}>
          {fillText(texts.clipsStopped, { count: stopped })}
        </Text>
      ) : (
        <Text size="compact">{fillText(texts.clipsOnTheirWay, { count })}</Text>
      )}
      <Spacer />
      <Icon name="forward" size={12} color={colors.faintText} />
    </Pressable>
  );
}
