import { fillText } from '#core/text_table.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { useBalance } from '#shared/coins/use_balance.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { CoinArt, GemArt } from '#ui_kit/pictures/illustration.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';

interface WalletBalanceChipProps {
  /** Hides the earnings. */
  coinsOnly?: boolean;
}

/** The person's balance; a tap opens the purchase of coins. */
export function WalletBalanceChip({ coinsOnly }: WalletBalanceChipProps) {
  const balance = useBalance();
  const topUp = useTopUp();
  return (
    <Pressable
      onPress={() => topUp.open()}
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

const Amount = ({ value }: { value: number | undefined }) =>
  value === undefined ? null : (
    <Text size="body" weight={500} color={colors.lightText}>
      {value}
    </Text>
  );
