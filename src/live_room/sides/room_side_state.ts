import { computed } from '@preact/signals-core';
import type { AppStateStore } from '#account/chat/app_state_store.ts';
import { Countdown } from '#core/countdown.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import { readRoomBanner } from '../banners/room_banner.ts';
import type { RoomBannerQueue } from '../banners/room_banner_queue.ts';
import type { CountdownConfig } from '../state/room_requests.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';

/** The value of the countdown without an offer. */
const IDLE_SECONDS = 300;

interface Offer {
  readonly seconds: number;
  readonly countdown: Countdown;
}

/** Side state of a room: its drawers, unread private messages, and the countdown to the free gift. */
export class RoomSideState {
  private readonly scope = new Scope();
  private config: CountdownConfig = { enabled: false, seconds: 0 };
  private readonly offer = this.scope.own(new ValueHolder<Offer | null>(null));

  /** Which of the drawers at the edges are closed. */
  readonly pushedAway = {
    left: this.scope.own(new ValueHolder(false)),
    right: this.scope.own(new ValueHolder(false)),
  };
  readonly unreadCount = computed(() => this.chats?.unreadTotal.value ?? 0);
  readonly remainingSeconds = computed(() => this.offer.value?.countdown.secondsLeft.value ?? IDLE_SECONDS);
  /** Progress to the free gift, from 0 to 1; null without an offer. */
  readonly progress = computed(() => {
    if (!this.offer.value) return null;
    const { seconds } = this.offer.value;
    return seconds > 0 ? 1 - this.remainingSeconds.value / seconds : 1;
  });

  constructor(
    room: RoomStateHolder,
    private readonly chats: Pick<AppStateStore, 'unreadTotal'> | undefined,
    banners: Pick<RoomBannerQueue, 'add'> | undefined,
  ) {
    this.scope.own(() => this.offer.peek()?.countdown.release());
    this.scope.own(
      room.worker.updates.listen(({ events = [], late }) => {
        if (late) return; // outdated banners would follow one another for a minute
        for (const { kind, payload } of events) {
          const banner = kind === 'banner' && readOrNull(() => readRoomBanner(payload));
          if (banner) banners?.add(banner);
        }
      }),
    );
    this.loadOffer(room).catch(() => {}); // the room shows no free gift
  }

  /** Starts the countdown again, if there is an offer. */
  restartCountdown(): void {
    this.countDown(this.config.seconds);
  }

  /** Makes the free gift available now. */
  endCountdown(): void {
    this.countDown(0);
  }

  release(): void {
    this.scope.release();
  }

  private countDown(left: number): void {
    if (this.scope.released) return;
    const { enabled, seconds } = this.config;
    this.offer.peek()?.countdown.release();
    this.offer.value = enabled ? { seconds, countdown: new Countdown(left * 1000) } : null;
  }

  private async loadOffer(room: RoomStateHolder): Promise<void> {
    await waitForValue(room.detail, this.scope.signal);
    this.config = await room.requests.offerCountdown();
    this.restartCountdown();
  }
}
