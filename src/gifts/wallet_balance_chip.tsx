/*
 * Shows the coin balance from `useBalance`, and beside it a second balance unless `coinsOnly` is
 * set, inside one button that calls `onTap`.
 */
import { fillText } from '#core/text_table.ts';
import { Icon } from '#ui_kit/icon.tsx';
import { CoinArt, GemArt } from '#ui_kit/illustration.tsx';
import { Row } from '#ui_kit/layout.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { Text } from '#ui_kit/text.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useBalance } from '#ui_kit/use_balance.ts';
import { texts } from './texts.ts';

interface WalletBalanceChipProps {
  onTap: () => void;
  /** Hides the earnings. */
  coinsOnly?: boolean;
}

/** The person's balance; a tap leads to more coins. */
export function WalletBalanceChip({ onTap, coinsOnly }: WalletBalanceChipProps) {
  // Can be undefined. The label then gets an empty string for the coins, and the amounts stay
  // blank while the icons and the button remain.
  const balance = useBalance();
  return (
    <Pressable
      onPress={onTap}
      label={fillText(texts.balance, { coins: balance?.coins ?? '' })}
      style={{ flex: 'none' }}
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
  );
}

/**
 * Compares with undefined instead of testing for truth, so that a balance of 0 is still written
 * out as 0.
 */
const Amount = ({ value }: { value: number | undefined }) =>
  value === undefined ? null : (
    <Text size={14} weight={500} color={colors.lightText}>
      {value}
    </Text>
  );
