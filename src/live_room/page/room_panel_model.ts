import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { OFFERS_HEIGHT, type ScreenMetrics } from '#ui_kit/frame/screen_metrics.ts';

/** The height of a room's chat. */
export const MessagePanelMode = enumeration('MessagePanelMode', {
  hidden: { code: -2 },
  low: { code: -1 },
  /** The space below the picture. */
  belowPicture: { code: 1 },
  high: { code: 2 },
  full: { code: 3 },
});
export type MessagePanelMode = MemberOf<typeof MessagePanelMode>;

/** The height of a room's chat, which shares the page with the pictures. */
export class RoomPanelModel {
  private remembered: MessagePanelMode = MessagePanelMode.belowPicture;
  private readonly modeHolder = new ValueHolder(this.remembered);

  readonly mode: ReadonlySignal<MessagePanelMode> = this.modeHolder;
  /** The height of the links at the right edge, and of what stands beside them above the scores of two hosts. */
  readonly links = new ValueHolder(0);
  readonly besideLinks = new ValueHolder(0);
  /** The height of the open gift panel. 0 without one. */
  readonly giftPanel = new ValueHolder(0);
  /** The height of the card between the chat and the bottom bar, in pixels. 0 without a card. */
  readonly card = new ValueHolder(0);

  /** A keyboard or a game covers the lower part of the page. */
  get busy(): boolean {
    return this.modeHolder.peek().code < 0;
  }

  /** Sets the height. Low and hidden are temporary: `restoreHeight` does not return to them. */
  setSelectedTab(mode: MessagePanelMode): void {
    if (mode.code > 0) this.remembered = mode;
    this.modeHolder.value = mode;
  }

  /** Makes space for two hosts above the chat. While a keyboard or a game is open, the chat is low and stays so. */
  enterTwoPartyMode(): void {
    this.remembered = MessagePanelMode.belowPicture; // also for the time after the keyboard or the game
    if (!this.busy) this.modeHolder.value = this.remembered;
  }

  /** The keyboard or the game has closed. */
  restoreHeight(): void {
    this.modeHolder.value = this.remembered;
  }

  release(): void {
    this.modeHolder.release();
    this.links.release();
    this.besideLinks.release();
    this.giftPanel.release();
    this.card.release();
  }
}

const MIN_HEIGHT = 150;
/** All of the space between the header and the bottom bar. The offers in the header's last row share its container. */
const SPACE = `(100% - ${OFFERS_HEIGHT}px)`;

/** The chat's height, for a style. `card` is the height of the card below the chat. */
export function chatHeight(
  mode: MessagePanelMode,
  { height, insets }: Pick<ScreenMetrics, 'height' | 'insets'>,
  card = 0,
): string {
  switch (mode) {
    case MessagePanelMode.hidden:
      return '0px';
    case MessagePanelMode.low:
      return `max(0.3 * ${SPACE}, ${MIN_HEIGHT}px)`;
    case MessagePanelMode.belowPicture:
      return `${Math.max(0.4325 * height - 125 - insets.bottom - card, MIN_HEIGHT)}px`;
    case MessagePanelMode.high:
      return `calc(0.6 * ${SPACE})`;
    default:
      return `calc(${SPACE})`;
  }
}
