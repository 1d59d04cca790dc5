import { useEffect } from 'preact/hooks';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { type PushedMessages, pushKinds } from '#realtime/pushed_messages.ts';
import { useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { type RoomBanner, readRoomBanner } from './room_banner.ts';

export const SHOWN_MS = 5000;
export const LEAVING_MS = 500;
/** When more banners wait, the oldest are dropped: they invite to moments that have passed. */
const MAX_WAITING = 10;

export interface ShownBanner {
  readonly banner: RoomBanner;
  readonly leaving: boolean;
}

/** Shows banners about events in all rooms, one at a time. */
export class RoomBannerQueue {
  private readonly scope = new Scope();
  private readonly shownHolder = this.scope.own(new ValueHolder<ShownBanner | null>(null));
  private waiting: readonly RoomBanner[] = [];
  private holds = 0;
  private stopClock = () => {};

  readonly shown: ReadonlySignal<ShownBanner | null> = this.shownHolder;

  constructor(
    pushes: Pick<PushedMessages, 'listen'>,
    private readonly userId: UserId | null,
  ) {
    this.scope.own(pushes.listen(pushKinds.notice, readRoomBanner, (banner) => this.add(banner)));
  }

  /** Adds a banner. Some come through the person's own channel, others through their room. */
  add(banner: RoomBanner): void {
    if (this.userId !== null && banner.skipUserIds.includes(this.userId)) return;
    this.waiting = [...this.waiting, banner].slice(this.holds > 0 ? -1 : -MAX_WAITING);
    if (!this.shownHolder.peek()) this.showNext();
  }

  /** Removes a banner that the person has swiped away. */
  dismiss(banner: RoomBanner): void {
    const shown = this.shownHolder.peek();
    if (shown?.banner !== banner || shown.leaving) return;
    this.shownHolder.value = { banner, leaving: true };
    this.next(LEAVING_MS, () => this.showNext());
  }

  /**
   * Shows no banners until the returned function is called: something is open that they would cover. Of those that come
   * meanwhile, only the last one is shown afterwards.
   */
  hold(): () => void {
    const { banner } = this.shownHolder.peek() ?? {};
    this.holds++;
    if (banner) this.dismiss(banner);
    return () => {
      this.holds--;
      if (!this.shownHolder.peek()) this.showNext();
    };
  }

  release(): void {
    this.scope.release();
  }

  private showNext(): void {
    if (this.holds > 0) {
      this.shownHolder.value = null;
      return;
    }
    const [banner, ...others] = this.waiting;
    this.waiting = others;
    this.shownHolder.value = banner ? { banner, leaving: false } : null;
    if (banner) this.next(SHOWN_MS, () => this.dismiss(banner));
  }

  /** Replaces the running timer. */
  private next(ms: number, step: () => void): void {
    this.scope.drop(this.stopClock);
    this.stopClock = this.scope.after(ms, step);
  }
}

/** Shows no banners while `held` is true. */
export function useHeldBanners(held: boolean): void {
  const banners = useOptionalHolder(RoomBannerQueue); // a private call has none
  useEffect(() => (held ? banners?.hold() : undefined), [banners, held]);
}
