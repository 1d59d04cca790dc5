/*
 * Shows the picture, name, tags, price and description of the gift that the panel has selected,
 * and no card when there is none. SelectedGiftCard takes the gift out of the selection and gives
 * Switcher its id together with the card, so that another gift counts as another content to switch
 * to. Card draws the one gift it gets and keeps no state.
 */
import type { ContentItem } from '#data/gifts/content_item.ts';
import { BalanceAmountView } from '#shared/coins/balance_amount_view.tsx';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';
import type { GiftPanelController } from './gift_panel_controller.ts';
import { UserTagBadgeRow } from './gift_tag.tsx';

/** Details of the selected gift, above the panel. */
export function SelectedGiftCard({ panel }: { panel: Pick<GiftPanelController, 'selection'> }) {
  const selection = panel.selection.value;
  // The kind is checked before gift is read; a selection of another kind counts as no gift here.
  const gift = selection?.kind === 'gift' ? selection.gift : null;
  // Zero stands for no gift: going from gift 5 to none changes show from 5 to 0. This needs gift
  // ids other than 0.
  return (
    <Switcher show={gift?.id ?? 0} how="fromRight" ms={250}>
      {gift && <Card gift={gift} />}
    </Switcher>
  );
}

/**
 * The description is left out when it is empty, so that its top margin leaves no gap above the
 * footer.
 */
function Card({ gift }: { gift: ContentItem }) {
  return (
    <Column
      padding={10}
      radius={10}
      // Opaque, because the card may cover text.
      background={`linear-gradient(rgb(69 63 190 / 80%), rgb(101 42 178 / 80%)), ${colors.background}`}
      style={{ margin: '0 12px 12px', border: '0.5px solid rgb(186 170 255 / 70%)' }}
    >
      <Row gap={10}>
        <RemoteImage src={gift.pictureUrl} width={30} height={30} fit="contain" style={{ flex: 'none' }} />
        <Column gap={2}>
          <Row>
            <Text size="small" weight={600} color="#fff">
              {gift.name}
            </Text>
            <span style={{ marginLeft: 5 }}>
              <UserTagBadgeRow gift={gift} />
            </span>
          </Row>
          <BalanceAmountView
            kind={gift.priceKind}
            amount={gift.price}
            iconSize={9}
            gap={3}
            textStyle={{ size: 9, weight: 500, color: colors.gold }}
          />
        </Column>
      </Row>
      {gift.description && (
        <Text size="tiny" color="#fff" style={{ maxWidth: 132, marginTop: 12 }}>
          {gift.description}
        </Text>
      )}
      <Text size={9} color="rgb(255 255 255 / 80%)" style={{ marginTop: 10 }}>
        {texts.giftFooter}
      </Text>
    </Column>
  );
}
