/*
 * Shows a number in a row behind the icon of its currency.
 */
import { PriceKind } from '#data/content_item.ts';
import { CoinArt, GemArt } from './illustration.tsx';
import { Row } from './layout.tsx';
import { Text, type TextProps } from './text.tsx';

interface BalanceAmountViewProps {
  kind: PriceKind;
  amount: number;
  iconSize?: number;
  gap?: number;
  /**
   * Left out, the text keeps its own defaults.
   */
  textStyle?: Pick<TextProps, 'size' | 'weight' | 'color'>;
}

/** An amount of coins or points, with its icon. */
export function BalanceAmountView({ kind, amount, iconSize, gap = 5, textStyle }: BalanceAmountViewProps) {
  // Any kind other than coins gets the gem, including kinds added to `PriceKind` later.
  const Icon = kind === PriceKind.coins ? CoinArt : GemArt;
  return (
    <Row gap={gap}>
      <Icon size={iconSize} />
      <Text {...textStyle}>{amount}</Text>
    </Row>
  );
}
