/*
 * Opens the sheet for buying coins and lays out its content: a heading with the balance, and below
 * it the purchase panel in a scrolling box. A set of layer stacks shared by all calls keeps a
 * second sheet from opening on a stack that already has one.
 */
import { useBalance } from '#shared/coins/use_balance.ts';
import { Box, Column, Gap } from '#ui_kit/frame/layout.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { CoinPurchasePanel, type CoinPurchasePanelProps } from './coin_purchase_panel.tsx';
import { texts } from './texts.ts';

/** The layer stacks where the sheet is open. Several gifts may fail at once for lack of coins. */
const asked = new WeakSet<object>();

/** Opens a sheet to buy coins, one at a time. Resolves when it is closed. */
export async function openCoinPurchaseSheet(
  layers: Pick<LayerStack, 'sheet'>,
  requiredAmount?: number,
): Promise<void> {
  // A repeated call resolves immediately instead of waiting for the open sheet, and its required
  // amount is dropped.
  if (asked.has(layers)) return;
  // Must come before the await, or calls made in the same turn would all pass the check.
  asked.add(layers);
  await layers.sheet(() => <CoinPurchaseSheet requiredAmount={requiredAmount} />, {
    label: texts.buyCoins,
    outlasts: true,
  });
  asked.delete(layers);
}

/**
 * The sheet takes at most 72% of the screen's height, 576 of 800. Only the lower box scrolls; its
 * minHeight of 0 lets it shrink below its content. The last gap is 39 for a bottom inset of 34,
 * and 25 without an inset.
 */
function CoinPurchaseSheet(props: CoinPurchasePanelProps) {
  const { height, insets } = screenMetrics.value;
  return (
    <Column
      background={colors.lightSheet}
      style={{ maxHeight: height * 0.72, borderRadius: '10px 10px 0 0' }}
    >
      <Column align="center" gap={20} padding={[20, 0]}>
        <Text as="h2" size="large" weight={600} color={colors.darkText}>
          {texts.buyCoins}
        </Text>
        <BalanceLine />
      </Column>
      <Box style={{ minHeight: 0, overflow: 'hidden auto', overscrollBehaviorY: 'contain' }}>
        <CoinPurchasePanel {...props} />
        <Gap size={Math.max(insets.bottom, 20) + 5} />
      </Box>
    </Column>
  );
}

function BalanceLine() {
  const balance = useBalance();
  // Only a missing balance hides the line; a balance of 0 coins is shown.
  if (!balance) return null;
  return (
    <Text size="body" color={colors.darkText}>
      {texts.balance}
      <Text as="span" size="large" weight={600}>
        {balance.coins}
      </Text>
    </Text>
  );
}
