import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ScreenMetrics } from '#ui_kit/screen_metrics.ts';

/** How much of the page the chat of a room takes. */
export const MessagePanelMode = enumeration('MessagePanelMode', {
  hidden: { code: -2 },
  low: { code: -1 },
  /** What the picture leaves free. */
  belowPicture: { code: 1 },
  high: { code: 2 },
  full: { code: 3 },
});
export type MessagePanelMode = MemberOf<typeof MessagePanelMode>;

/** The place of a room's chat, which has to share the page with the pictures. */
export class RoomPanelModel {
  private remembered: MessagePanelMode = MessagePanelMode.belowPicture;
  private readonly current = new ValueHolder(this.remembered);

  readonly mode: ReadonlySignal<MessagePanelMode> = this.current;

  /** The person writes or plays: a keyboard or a game takes the lower part of the page. */
  get busy(): boolean {
    return this.current.peek().code < 0;
  }

  /** A low or hidden chat is for the moment: it is not come back to. */
  setSelectedTab(mode: MessagePanelMode): void {
    if (mode.code > 0) this.remembered = mode;
    this.current.value = mode;
  }

  /** Both hosts of a call stand above the chat. */
  enterTwoPartyMode(): void {
    this.setSelectedTab(MessagePanelMode.belowPicture);
  }

  leaveTwoPartyMode(): void {
    this.current.value = this.remembered;
  }

  release(): void {
    this.current.release();
  }
}

const LOWEST = 150;

/** In pixels; `room` is what lies between the header and the bar at the bottom. */
export function chatHeight(
  mode: MessagePanelMode,
  room: number,
  { height, insets }: Pick<ScreenMetrics, 'height' | 'insets'>,
): number {
  switch (mode) {
    case MessagePanelMode.hidden:
      return 0;
    case MessagePanelMode.low:
      return Math.max(0.3 * room, LOWEST);
    case MessagePanelMode.belowPicture:
      return Math.max(0.4325 * height - 125 - insets.bottom, LOWEST);
    case MessagePanelMode.high:
      return 0.6 * room;
    default:
      return room;
  }
}
