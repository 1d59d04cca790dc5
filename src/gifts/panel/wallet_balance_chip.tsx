/*
 * Shows the balance in a chip that opens the top-up, beside a status that names the coins being
 * spent. The numbers in the chip come from useBalance and the status from the wallet's spending
 * value, so each changes on its own. Without a balance the chip can still be pressed and merely
 * lacks its numbers.
 */
import { useRef } from 'preact/hooks';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { fillText } from '#core/text_table.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { useBalance } from '#shared/coins/use_balance.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { CoinArt, GemArt } from '#ui_kit/pictures/illustration.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';
import './wallet_balance_chip.css';

interface WalletBalanceChipProps {
  /** Hides the earnings. */
  coinsOnly?: boolean;
}

/** The person's balance; a tap opens the purchase of coins. */
export function WalletBalanceChip({ coinsOnly }: WalletBalanceChipProps) {
  const balance = useBalance();
  const topUp = useTopUp();
  return (
    <div class="wallet-balance">
      <Spending />
      <Pressable
        onPress={() => topUp.open()}
        label={fillText(texts.balance, { coins: balance?.coins ?? '' })}
      >
        <Row gap={5}>
          <CoinArt />
          <Amount value={balance?.coins} />
          {!coinsOnly && (
            <>
              <span style={{ width: 5 }} />
              <GemArt />
              <Amount value={balance?.secondBalance} />
            </>
          )}
          <Icon name="forward" size={10} color={colors.lightText} style={{ marginLeft: 5 }} />
        </Row>
      </Pressable>
    </div>
  );
}

/** Shows at once that a gift is on its way, and what it costs. */
function Spending() {
  const coins = useHolder(WalletStore).spending.value;
  // Keeps the last amount above zero. When spending goes from 0 to 52 and back to 0, the class
  // loses "now" but the text still says 52; before the first gift there is no text at all.
  const last = useRef(0);
  if (coins > 0) last.current = coins; // still readable while it fades out
  // The element stays in place even when empty, because screen readers announce a status reliably
  // only if it exists before its text changes.
  return (
    <span class={coins > 0 ? 'spending now' : 'spending'} role="status">
      {last.current > 0 && fillText(texts.spending, { coins: last.current })}
    </span>
  );
}

/**
 * Undefined means that the number isn't known and shows nothing, whereas a balance of 0 is shown.
 */
const Amount = ({ value }: { value: number | undefined }) =>
  value === undefined ? null : (
    <Text size="body" weight={500} color={colors.lightText}>
      {value}
    </Text>
  );
