/*
 * Shows the gifts of the contest tab in a low modal sheet and gives the chosen one after one or
 * two questions. The hook opens the sheet with a height from its caller; the sheet then reads the
 * gifts from the panel controller, and the phase and ticker from the session and the challenge. A
 * gift goes from the grid through the questions to the room's gifts, and a failure is passed to
 * the top-up. The sheet closes itself when neither a contest nor a challenge is left, but not
 * while another layer lies over it.
 */
import { useEffect } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { GiftPanelController } from '#gifts/panel/gift_panel_controller.ts';
import { CONTEST_TAB } from '#gifts/panel/gift_rules.ts';
import { ItemTileGrid } from '#gifts/panel/item_tile_grid.tsx';
import { MissingGifts } from '#gifts/panel/missing_gifts.tsx';
import { toastIfClosed } from '#gifts/panel/toast_if_closed.ts';
import { WalletBalanceChip } from '#gifts/panel/wallet_balance_chip.tsx';
import { giftSources } from '#gifts/wire.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Box, Center, Column, Row } from '#ui_kit/frame/layout.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { RoomChallenge } from '../challenge/room_challenge.ts';
import { RoomGifts } from '../gifts/room_gifts.ts';
import { RoomSessionController } from './room_session_controller.ts';
import { giftTexts as texts } from './texts.ts';

/** Opens the gift panel for a host in a contest or challenge, low enough to keep both pictures visible. */
export function useHelpingGifts(): (height: number) => void {
  const layers = useLayers();
  return (height) =>
    void layers.showModalRoute(() => <ContestGiftSheet height={height} />, {
      label: texts.title,
    });
}

export function ContestGiftSheet({ height }: { height: number }) {
  const panel = useHolder(GiftPanelController);
  const session = useHolder(RoomSessionController);
  const challenge = useHolder(RoomChallenge);
  const recipient = useHolder(RoomGifts);
  const layer = useLayer();
  const layers = useLayers();
  const run = useRunAction();
  const topUp = useTopUp();
  // Gifts that are not there yet (null) and a list without contest gifts both end up empty here.
  // The markup below looks at the original value again to tell the two apart.
  const gifts = panel.gifts.value?.filter(({ tab }) => tab === CONTEST_TAB) ?? [];
  // The selection belongs to the controller, not to this sheet. If it were kept, a gift chosen
  // here would still be selected in the usual panel, which gives without these questions.
  useEffect(() => () => panel.clearSelection(), [panel]);
  // The result is shown where the sheet is. A question about a gift still gets its answer first.
  const over = !session.shown.value && !challenge.ticker.value && layer.clear.value;
  // Reading `layer.clear` during the render makes the sheet render again when a question closes,
  // which sets `over` at last. The effect peeks once more because a question may have opened
  // between the render and the effect.
  useEffect(() => {
    if (over && layer.clear.peek()) layer.close();
  }, [over, layer]);

  const give = async (gift: ContentItem, count: number) => {
    const { name } = gift;
    // A refusal ends here, before anything is sent.
    if (!(await confirm(layers, { message: fillText(texts.ask, { name }) }))) return;
    // Read after the first answer, not at the tap: if the phase goes from 'first' to 'second'
    // while the question is open, the gift no longer counts and the second question follows.
    // `peek` is enough, as this runs outside a render.
    const counts = session.phase.peek().name === 'first' || challenge.ticker.peek() !== null;
    if (!counts && !(await confirm(layers, { message: fillText(texts.askAgain, { name }) }))) return;
    // The top-up gets the cost of the whole gift, not of one piece: a price of 20 and a count of 3
    // make 60.
    const failed = (error: unknown) => {
      topUp.openIfMissing(error, gift.price * count);
      return false;
    };
    // Wrapped in a function, so that the gift is not sent until `run` calls it.
    const giving = () => toastIfClosed(layer, recipient.giveGift(gift, count, giftSources.contestPanel));
    // The key is a new object each time and equals no earlier one, so no two gifts share a key.
    await run(giving, undefined, { overlay: false, key: {}, failed });
  };

  // A caller's height below 300 is raised: 220 becomes 300, while 330 stays 330.
  return (
    <Column
      height={Math.max(height, 300)}
      background="#282b32"
      style={{ borderRadius: '16px 16px 0 0', paddingBottom: screenMetrics.value.insets.bottom }}
    >
      <Center
        height={54}
        background="linear-gradient(90deg, #ff3d6e, #8a3ffc, #3d5bff)"
        style={{ flex: 'none', borderRadius: '16px 16px 0 0' }}
      >
        <Text as="h2" size="title" weight={600}>
          {texts.title}
        </Text>
      </Center>
      <Box grow={1}>
        {gifts.length > 0 ? (
          <ItemTileGrid panel={panel} gifts={gifts} onGive={(gift, count) => void give(gift, count)} />
        ) : panel.gifts.value === null ? (
          <MissingGifts />
        ) : (
          <Center height="100%">
            <Text color={colors.greyText}>{texts.none}</Text>
          </Center>
        )}
      </Box>
      <Row height={45} padding={[0, 15]}>
        <WalletBalanceChip coinsOnly />
      </Row>
    </Column>
  );
}
