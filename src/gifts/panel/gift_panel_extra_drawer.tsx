/*
 * Draws a strip above the gift panel that slides open when `panel.extra` holds something and shut
 * when it is null. The kind of the extra decides both the height and the content: a coins banner,
 * the picked owned item or a hint about a gift's tier. The drawer reads the panel and does not
 * change it. What was shown last stays mounted after closing, so the content does not vanish
 * before the height has shrunk.
 */
import { useRef } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { CoinsBanner } from '#shared/coins/coins_banner.tsx';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center, Column, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { cappedScreenWidth, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors, curves, shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { unitOf } from '../bag/owned_item_list.ts';
import { texts } from '../texts.ts';
import type { GiftPanelController, GiftPanelExtra } from './gift_panel_controller.ts';
import type { GiftTier } from './gift_rules.ts';
import { TimeLeftBadge } from './time_left_badge.tsx';

/** How far the drawer reaches behind the panel's round corners, in pixels. */
const DRAWER_OVERLAP = 13;

/** At this width the banner is as high as the drawer. */
const MAX_BANNER_WIDTH = 418;

/** In landscape the gifts need the space. */
const MIN_HEIGHT_FOR_BANNER = 500;

/**
 * In pixels, without DRAWER_OVERLAP, which is added to it: an owned item makes the drawer 113
 * high, and the negative margin lets 13 of them lie behind the panel. Keyed by kind, so a new kind
 * of extra does not compile until it has a height here.
 */
const heights: Record<GiftPanelExtra['kind'], number> = { banner: 200, owned: 100, tier: 40 };

interface GiftPanelExtraDrawerProps {
  panel: Pick<GiftPanelController, 'extra'>;
}

/** The drawer above the gift panel: more about the selection, or an offer. */
export function GiftPanelExtraDrawer({ panel }: GiftPanelExtraDrawerProps) {
  const wanted = panel.extra.value;
  // A banner on a screen 499 high counts as no extra at all, so the drawer closes; at 500 it
  // shows. Owned items and tiers do not depend on the height.
  const extra =
    wanted?.kind === 'banner' && screenMetrics.value.height < MIN_HEIGHT_FOR_BANNER ? null : wanted;
  const last = useRef(extra);
  if (extra) last.current = extra; // keep the content while the drawer closes
  // Null until there has been a first extra. Later it differs from `extra` only while the drawer
  // is closed, when `inert` keeps the old content from being tapped or focused.
  const shown = last.current;
  return (
    <div
      inert={!extra}
      style={{
        overflow: 'hidden',
        height: DRAWER_OVERLAP + (extra ? heights[extra.kind] : 0),
        marginBottom: -DRAWER_OVERLAP,
        borderRadius: '12px 12px 0 0',
        background: extra ? shade(90) : undefined,
        transition: `height 200ms ${curves.easeOut}, background 200ms`,
      }}
    >
      {shown && (
        <div style={{ height: heights[shown.kind] }}>
          <Content extra={shown} />
        </div>
      )}
    </div>
  );
}

function Content({ extra }: { extra: GiftPanelExtra }) {
  if (extra.kind === 'tier') return <TierHint tier={extra.tier} />;
  if (extra.kind === 'owned') return <PickedItem item={extra.item} />;
  // The banner is the kind that is left. The 10 taken off the width are the paddings of 5 on both
  // sides: a capped width of 375 gives a banner of 365, and 430 gives 418.
  return (
    <Center height="100%" padding={[10, 5, 12, 5]}>
      <CoinsBanner width={Math.min(cappedScreenWidth() - 10, MAX_BANNER_WIDTH)} />
    </Center>
  );
}

function PickedItem({ item }: { item: OwnedItem }) {
  const time = useHolder(NtpTimeService);
  return (
    <Row gap={5} height="100%" padding={[0, 5]}>
      <Center width={60}>
        <RemoteImage src={item.imageUrl} width={60} height={40} fit="contain" />
      </Center>
      <Column grow={1}>
        <Row gap={5}>
          <Text size="large" weight={500} color={colors.nameText} lines={1}>
            {item.name}
          </Text>
          {item.expiresAt && <TimeLeftBadge until={item.expiresAt} now={time.currentServerTime()} />}
        </Row>
        <Gap size={2} />
        <Text size="small" color={colors.greyText}>
          {texts.owned} {item.count} {unitOf(item)}
        </Text>
        {item.note && (
          <Text size="small" weight={500} color={colors.nameText} lines={2} style={{ margin: '5px 0 8px' }}>
            {item.note}
          </Text>
        )}
      </Column>
    </Row>
  );
}

function TierHint({ tier }: { tier: GiftTier }) {
  const openLink = useOpenLink();
  const { accountRecord } = useHolder(AccountStateStore);
  const { profile } = useHolder(CurrentUserStore);
  // The hooks stand above this return, so that they run in the same order once the record arrives.
  if (!accountRecord.value) {
    return (
      <Center height="100%">
        <Spinner size={20} stroke={2} />
      </Center>
    );
  }
  const open = () => {
    // Read at the tap with `peek`, so a change of the profile does not render the hint again.
    // Without a link the tap does nothing.
    const link = profile.peek()?.giftGuideUrl;
    if (link) openLink(link);
  };
  return (
    <div style={{ overflow: 'auto hidden', padding: '0 20px 0 15px' }}>
      <Pressable onPress={open} style={{ height: 40 }}>
        <Text size="body" weight={500} color={colors.accent} style={{ whiteSpace: 'nowrap' }}>
          {tier.label}
          {texts.tierHint}
        </Text>
      </Pressable>
    </div>
  );
}
