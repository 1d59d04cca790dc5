import { computed } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { fillText } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { Point } from '#ui_kit/controls/follow_drag.ts';
import type { RoomChatFeed } from '../chat/room_chat_feed.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import type { MenuEntry, MenuPage } from './menu_page.ts';
import { texts } from './texts.ts';

const RELOAD_MS = 60_000;
/** The minimum time between two wishes. */
const MIN_PAUSE_S = 30;

/** The menu of things that a host does on request, shown while they are on air. */
export class HostMenu {
  private readonly scope = new Scope();
  private readonly onAir = this.scope.own(new ValueHolder(false));
  private readonly pageHolder = this.scope.own(
    new ValueHolder<MenuPage>({ entries: [], wide: false, pictureName: null }),
  );
  private askedAt = Number.NEGATIVE_INFINITY;

  readonly page: ReadonlySignal<MenuPage> = this.pageHolder;
  readonly visible = computed(() => this.onAir.value && this.pageHolder.value.entries.length > 0);
  /** Only the icon is visible. */
  readonly folded = this.scope.own(new ValueHolder(true));
  /** Where the person has dragged the menu; null for its usual place. */
  readonly place = this.scope.own(new ValueHolder<Point | null>(null));

  constructor(
    private readonly room: Pick<RoomStateHolder, 'requests' | 'worker' | 'ended'>,
    private readonly feed: Pick<RoomChatFeed, 'sendRoomChatText'>,
    private readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
  ) {
    this.scope.own(
      room.worker.updates.listen(({ onAir }) => {
        if (onAir !== undefined) this.onAir.value = onAir;
      }),
    );
    void this.load();
    const stop = this.scope.every(RELOAD_MS, () => void this.load());
    this.scope.own(room.ended.subscribe((ended) => ended && this.scope.drop(stop)));
  }

  /**
   * Sends the wish to the room's chat. Returns false when the last try was too recent. A wish that failed to
   * send does not count as a try.
   */
  async ask({ name }: MenuEntry, giftName?: string): Promise<boolean> {
    const before = this.askedAt;
    const now = performance.now();
    const may = Math.floor((now - before) / 1000) >= MIN_PAUSE_S;
    const wish = giftName
      ? fillText(texts.askForGift, { gift: giftName, name })
      : fillText(texts.ask, { name });
    this.askedAt = now;
    let sent = false;
    try {
      if (may) await this.feed.sendRoomChatText(wish);
      sent = may;
    } catch (error) {
      if (this.askedAt === now) this.askedAt = before;
      throw error;
    } finally {
      this.telemetry.reportEventIfEnabled('greeting', { entry: name, sent });
    }
    return sent;
  }

  release(): void {
    this.scope.release();
  }

  /** Loads the menu. On failure the last one stays. */
  private async load(): Promise<void> {
    const page = await this.room.requests.hostMenu().catch(() => null);
    if (page && !this.scope.released) this.pageHolder.value = page;
  }
}
