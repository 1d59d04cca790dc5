/*
 * Draws the wallet screen: a heading above one gradient card with two amounts, coins and points,
 * and a button that opens the top-up route. The card reads the balance through a hook, so the page
 * passes it no props and keeps no state. Both amounts come from the same balance object.
 */
import { PriceKind } from '#data/gifts/content_item.ts';
import { RouteName } from '#data/route_name.ts';
import { BalanceAmountView } from '#shared/coins/balance_amount_view.tsx';
import { useBalance } from '#shared/coins/use_balance.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Box, Column, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from './texts.ts';

/** The signed-in person's balances. */
export function WalletPage() {
  return (
    <PageFrame title={texts.wallet}>
      <Box padding={[0, 15]}>
        <Row height={52}>
          <Text size="body" weight={500}>
            {texts.balances}
          </Text>
        </Row>
        <BalanceCard />
      </Box>
    </PageFrame>
  );
}

/**
 * Shared by both amounts so that they look alike. It stands outside the component, so each render
 * passes the same object, and `as const` keeps the literal types, such as 'huge' instead of
 * string.
 */
const amountStyle = { size: 'huge', weight: 600, color: '#fff' } as const;

function BalanceCard() {
  // May be absent, hence the `?.` and `?? 0` below: a missing balance is shown as 0, just like an
  // empty one. The points are read from `secondBalance`.
  const balance = useBalance();
  const navigation = useNavigation();
  return (
    <Column
      padding={[20, 10, 40, 25]}
      radius={15}
      background="linear-gradient(to top right, rgb(188 134 255), rgb(155 152 253))"
    >
      <Row>
        <Column grow={1}>
          <Text size="body" color="#fff">
            {texts.coins}
          </Text>
          <BalanceAmountView kind={PriceKind.coins} amount={balance?.coins ?? 0} textStyle={amountStyle} />
        </Column>
        <Pressable onPress={() => void navigation.push(RouteName.topUp)} style={{ padding: 10 }}>
          <Row
            height={36}
            padding={[0, 20]}
            radius={18}
            background="rgb(255 255 255 / 20%)"
            style={{ border: '1px solid #fff' }}
          >
            <Text size="body" weight={600} color="#fff">
              {texts.topUp}
            </Text>
          </Row>
        </Pressable>
      </Row>
      <Gap size={20} />
      <Text size="body" color="#fff">
        {texts.points}
      </Text>
      <BalanceAmountView
        kind={PriceKind.points}
        amount={balance?.secondBalance ?? 0}
        textStyle={amountStyle}
      />
    </Column>
  );
}
