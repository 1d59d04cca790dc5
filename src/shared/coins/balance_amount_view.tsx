/*
 * Puts a coin or gem icon before an amount, by the kind of price, and prints the number as it
 * comes, without grouping or rounding.
 */
import { PriceKind } from '#data/gifts/content_item.ts';
import { Row } from '#ui_kit/frame/layout.tsx';
import { CoinArt, GemArt } from '#ui_kit/pictures/illustration.tsx';
import { Text, type TextProps } from '#ui_kit/text/text.tsx';

interface BalanceAmountViewProps {
  kind: PriceKind;
  amount: number;
  iconSize?: number;
  gap?: number;
  textStyle?: Pick<TextProps, 'size' | 'weight' | 'color'>;
}

/** An amount of coins or points, with its icon. */
export function BalanceAmountView({ kind, amount, iconSize, gap = 5, textStyle }: BalanceAmountViewProps) {
  // Any kind other than coins gets the gem, including one added later.
  const Icon = kind === PriceKind.coins ? CoinArt : GemArt;
  return (
    <Row gap={gap}>
      <Icon size={iconSize} />
      <Text {...textStyle}>{amount}</Text>
    </Row>
  );
}
